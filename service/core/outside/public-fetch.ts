import type { IncomingMessage } from 'node:http'
import { request } from 'node:https'
import { isIP } from 'node:net'
import { refuse } from '../refusal.ts'
import { lookUpPublic } from './public-lookup.ts'

/** Begins a request for a page; tests bring a site of their own. */
export type Connection = (url: URL, signal: AbortSignal) => Promise<IncomingMessage>

export interface FetchedPage {
  url: string
  statusCode: number
  text: string
}

interface Allowed {
  /** Registered hosts, beside those of the government. */
  hosts?: readonly string[]
  signal: AbortSignal
  connect?: Connection
}

const largestPage = 5 * 1024 * 1024

const failed = (text: string) => refuse(422, 'PAGE_NOT_READABLE', text)

const connectPublic: Connection = (url, signal) =>
  new Promise((resolve, reject) => {
    const headers = { accept: 'text/html, text/plain', 'accept-encoding': 'identity', 'user-agent': 'Zelmora/1.0' }
    // Without an agent no connection to an address that was checked earlier is taken up again.
    request(url, { lookup: lookUpPublic, agent: false, signal, headers })
      .on('response', resolve)
      .on('error', reject)
      .end()
  })

/**
 * An address as it will be used, not as it reads, on a registered host or the government's. A host written as digits
 * would never be looked up, and so never be checked.
 */
export function officialAddress(address: string, hosts: readonly string[] = []): URL {
  const url = URL.canParse(address) ? new URL(address) : undefined
  if (url?.protocol !== 'https:' || url.port || url.username || url.password)
    throw failed('仅支持 https 开头、不带端口和账号的官方网址')
  const host = url.hostname.toLowerCase()
  if (isIP(host.replace(/^\[|\]$/g, '')) || !(host.endsWith('.gov.cn') || hosts.includes(host)))
    throw failed(`“${host}”不是已登记的官方域名`)
  return url
}

/** Counted while it comes: nobody has to believe what a header says of its length. */
async function readBody(page: IncomingMessage): Promise<Buffer> {
  const pieces: Buffer[] = []
  let size = 0
  for await (const piece of page as AsyncIterable<Buffer>) {
    size += piece.length
    if (size > largestPage) throw failed('网页超过 5 MB，无法读取')
    pieces.push(piece)
  }
  return Buffer.concat(pieces)
}

/** Many official sites write in GB 18030, some of them without a word about it in the header. */
function decode(body: Buffer, contentType: string): string {
  const declared = /charset\s*=\s*["']?([\w-]+)/i
  const beginning = body.subarray(0, 2048).toString('latin1')
  const name = (declared.exec(contentType) ?? declared.exec(beginning))?.[1]?.toLowerCase() ?? 'utf-8'
  const isChinese = /^(?:gb|x-gbk)/.test(name)
  try {
    return new TextDecoder(isChinese ? 'gb18030' : name).decode(body)
  } catch {
    return new TextDecoder().decode(body)
  }
}

async function readPage(page: IncomingMessage, url: URL): Promise<FetchedPage> {
  const { statusCode = 0, headers } = page
  const contentType = headers['content-type'] ?? ''
  if (statusCode >= 300 && statusCode < 400) throw failed('该网页会跳转到其他地址，请改用最终网址')
  if (statusCode !== 200) throw failed(`官方网站返回状态 ${statusCode}，请稍后重试`)
  if (!/^(?:text\/(?:html|plain)|application\/xhtml\+xml)\b/i.test(contentType))
    throw failed('该地址返回的不是网页文本')
  if (!/^(?:identity)?$/i.test(headers['content-encoding'] ?? '')) throw failed('该网页以无法读取的压缩格式返回')
  return { url: url.href, statusCode, text: decode(await readBody(page), contentType) }
}

/**
 * Reads a page of an authority and nothing else: over https from registered hosts, without following anywhere, never
 * from an address of an inner network. Whatever goes wrong is a refusal that says what.
 */
export async function publicFetch(
  address: string,
  { hosts = [], signal, connect = connectPublic }: Allowed,
): Promise<FetchedPage> {
  const url = officialAddress(address, hosts)
  let page: IncomingMessage | undefined
  try {
    page = await connect(url, signal)
    return await readPage(page, url)
  } catch (error) {
    if (signal.aborted) throw failed('官方网站长时间没有响应，请稍后重试')
    if (error instanceof Error && error.name === 'Refusal') throw error
    throw failed('无法连接官方网站，请核对网址后重试')
  } finally {
    page?.destroy()
  }
}
