import { constants, type Dirent } from 'node:fs'
import { type FileHandle, open, readdir, readlink, realpath } from 'node:fs/promises'
import { basename, dirname, join, resolve, sep } from 'node:path'

/** Both are real paths. */
export const isWithin = (root: string, path: string): boolean =>
  path === root || path.startsWith(root.endsWith(sep) ? root : root + sep)

const outside = () => new Error('该路径不在已授权的目录内')

/**
 * Opens what the path leads to from the folder, and then asks the system what was opened: neither a link nor `..`
 * leads out, nor somebody who puts a link in the place of a folder in the meantime.
 */
async function openWithin(root: string, path: string): Promise<FileHandle> {
  const wanted = await realpath(resolve(root, path))
  if (!isWithin(root, wanted)) throw outside()
  const handle = await open(wanted, constants.O_RDONLY | constants.O_NONBLOCK | constants.O_NOFOLLOW)
  if (isWithin(root, await opened(handle))) return handle
  await handle.close()
  throw outside()
}

const opened = ({ fd }: FileHandle): Promise<string> => readlink(`/proc/self/fd/${fd}`)

const mostBytes = 1024 * 1024

/** The beginning of a text file. */
export async function readTextWithin(root: string, path: string): Promise<string> {
  const handle = await openWithin(root, path)
  try {
    const info = await handle.stat()
    if (!info.isFile()) throw new Error('只能读取普通文件')
    const { buffer, bytesRead } = await handle.read({ buffer: Buffer.alloc(Math.min(info.size, mostBytes)) })
    const content = buffer.subarray(0, bytesRead)
    if (content.includes(0)) throw new Error('该文件不是文本文件')
    return content.toString('utf8')
  } finally {
    await handle.close()
  }
}

export async function listWithin(root: string, path = '.'): Promise<Dirent[]> {
  const handle = await openWithin(root, path)
  try {
    return await readdir(`/proc/self/fd/${handle.fd}`, { withFileTypes: true })
  } finally {
    await handle.close()
  }
}

/** Makes or replaces a file in a folder that exists. */
export async function writeTextWithin(root: string, path: string, text: string): Promise<void> {
  const folder = await openWithin(root, dirname(path))
  try {
    const { O_WRONLY, O_CREAT, O_TRUNC, O_NOFOLLOW } = constants
    const place = `/proc/self/fd/${folder.fd}/${basename(path)}`
    const file = await open(place, O_WRONLY | O_CREAT | O_TRUNC | O_NOFOLLOW, 0o644)
    await file.writeFile(text).finally(() => file.close())
  } finally {
    await folder.close()
  }
}

const mostFiles = 2000
const isHidden = (name: string) => name.startsWith('.') || name === 'node_modules'

/** The files below a folder, as paths from it, without following links. */
export async function filesWithin(root: string): Promise<string[]> {
  const found: string[] = []
  const folders = ['']
  for (let folder = folders.shift(); folder !== undefined && found.length < mostFiles; folder = folders.shift()) {
    for (const entry of await listWithin(root, folder || '.').catch(() => [])) {
      const path = join(folder, entry.name)
      if (isHidden(entry.name)) continue
      if (entry.isDirectory()) folders.push(path)
      else if (entry.isFile()) found.push(path)
    }
  }
  return found
}
