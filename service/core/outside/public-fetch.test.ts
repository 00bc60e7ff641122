import type { lookup } from 'node:dns'
import { once } from 'node:events'
import { createServer, type IncomingMessage, request, type ServerResponse } from 'node:http'
import { afterAll, expect, it } from 'vitest'
import { type Connection, publicFetch } from './public-fetch.ts'
import { isPublicAddress, publicLookup } from './public-lookup.ts'

const chinese = Buffer.from([0xd4, 0xf6, 0xd6, 0xb5, 0xcb, 0xb0])
let sent = 0

const pages: Record<string, (response: ServerResponse, asked: IncomingMessage) => void> = {
  '/text': (response) => response.setHeader('content-type', 'text/html; charset=utf-8').end('增值税'),
  '/old': (response) =>
    response
      .setHeader('content-type', 'text/html')
      .end(Buffer.concat([Buffer.from('<meta charset="gb2312"><p>'), chinese])),
  '/moved': (response) => response.writeHead(302, { location: 'http://169.254.169.254/' }).end(),
  '/gone': (response) => response.writeHead(404).end(),
  '/file': (response) => response.setHeader('content-type', 'application/pdf').end('%PDF'),
  '/packed': (response) =>
    response.writeHead(200, { 'content-type': 'text/html', 'content-encoding': 'gzip' }).end('x'),
  '/silent': () => undefined,
  '/endless': (response) => {
    response.setHeader('content-type', 'text/html')
    const piece = Buffer.alloc(256 * 1024, 'a')
    const more = () => {
      if (response.destroyed) return
      sent += piece.length
      response.write(piece, more)
    }
    more()
  },
}

const site = createServer((asked, response) => pages[asked.url ?? '']?.(response, asked)).listen(0, '127.0.0.1')
await once(site, 'listening')
afterAll(() => {
  site.closeAllConnections()
  site.close()
})
const { port } = site.address() as { port: number }

let asked = 0
const connect: Connection = ({ pathname }, signal) => {
  asked++
  return new Promise((resolve, reject) => {
    request({ host: '127.0.0.1', port, path: pathname, agent: false, signal }, resolve).on('error', reject).end()
  })
}
const read = (address: string, milliseconds = 60_000) =>
  publicFetch(address, { hosts: ['law.example.com'], signal: AbortSignal.timeout(milliseconds), connect })

it.each([
  ['https://www.gov.cn/text', '增值税'],
  ['https://law.example.com/text', '增值税'],
  ['https://www.gov.cn/old', '<meta charset="gb2312"><p>增值税'],
])('reads %s in its own encoding', async (address, text) =>
  expect(await read(address)).toEqual({ url: address, statusCode: 200, text }),
)

it.each([
  ['http://www.gov.cn/text', '仅支持 https'],
  ['https://www.gov.cn:8443/text', '不带端口'],
  ['https://user:secret@www.gov.cn/text', '不带端口和账号'],
  ['https://www.gov.cn.example.com/text', '不是已登记的官方域名'],
  ['https://127.0.0.1/text', '不是已登记的官方域名'],
  ['https://2130706433/text', '不是已登记的官方域名'],
  ['https://[::1]/text', '不是已登记的官方域名'],
  ['not an address', '仅支持 https'],
])('asks nobody for %s', async (address, reason) => {
  const before = asked
  await expect(read(address)).rejects.toThrow(reason)
  expect(asked).toBe(before)
})

it.each([
  ['moved', '跳转'],
  ['gone', '状态 404'],
  ['file', '不是网页文本'],
  ['packed', '压缩格式'],
])('takes nothing from a page that is %s', async (page, reason) => {
  const before = asked
  await expect(read(`https://www.gov.cn/${page}`)).rejects.toThrow(reason)
  expect(asked).toBe(before + 1)
})

it('leaves a page that never answers or never ends, and keeps little of it', async () => {
  await expect(read('https://www.gov.cn/silent', 50)).rejects.toThrow('长时间没有响应')
  await expect(read('https://www.gov.cn/endless')).rejects.toThrow('超过 5 MB')
  expect(sent).toBeLessThan(32 * 1024 * 1024)
})

it.each([
  ['114.114.114.114', true],
  ['2400:3200::1', true],
  ['127.0.0.1', false],
  ['10.1.2.3', false],
  ['100.64.0.1', false],
  ['169.254.169.254', false],
  ['172.31.0.1', false],
  ['192.168.1.1', false],
  ['0.0.0.0', false],
  ['::1', false],
  ['fe80::1', false],
  ['fd00::1', false],
  ['::ffff:10.0.0.1', false],
  ['64:ff9b::a00:1', false],
  ['2002:a00:1::', false],
])('%s belongs to the open internet: %s', (address, isOpen) => expect(isPublicAddress(address)).toBe(isOpen))

it('connects to the very address that was checked, and to no name that also leads inside', async () => {
  const open = { address: '114.114.114.114', family: 4 }
  const find = (addresses: object[]) =>
    publicLookup(((_: string, __: object, callback: (...given: unknown[]) => void) =>
      callback(null, addresses)) as unknown as typeof lookup)
  const ask = (addresses: object[], all: boolean) =>
    new Promise((resolve) =>
      find(addresses)('www.gov.cn', { all }, (error, ...found) => resolve(error?.message ?? found)),
    )
  expect(await ask([open], true)).toEqual([[open]])
  expect(await ask([open], false)).toEqual([open.address, 4])
  expect(await ask([open, { address: '10.0.0.1', family: 4 }], true)).toContain('inner network')
  expect(await ask([], false)).toContain('no address')
})
