import { mkdir, open, rename, rm } from 'node:fs/promises'
import { dirname, extname, join } from 'node:path'
import { eq } from 'drizzle-orm'
import { fileTypeFromFile } from 'file-type'
import type { FileBucket } from '#domain/files.ts'
import type { ReceivedFile } from '../http/receive-form.ts'
import type { Transact } from '../http/serve.ts'
import { newId } from '../ids.ts'
import { refuse } from '../refusal.ts'
import type { Settings } from '../settings.ts'
import { type FileRow, folderOf } from './files.ts'
import { takeRoom } from './quotas.ts'
import { files } from './tables.ts'

interface NewFile {
  workspaceId: string
  createdBy: string
  bucket?: FileBucket
  title: string
  received: ReceivedFile
  /** Room was taken before, for many files together. */
  hasRoom?: boolean
  /** None named means all. */
  allowedTypes?: readonly string[]
}

/**
 * Keeps a received file. It is moved last: whatever fails before leaves nothing behind, and an end of the process at
 * most a row whose address nobody has heard.
 */
export async function storeFile(
  transact: Transact,
  settings: Settings,
  { received, hasRoom, allowedTypes = [], bucket = 'default', ...file }: NewFile,
  now: Date,
): Promise<FileRow> {
  if (received.size === 0) throw refuse(422, 'EMPTY_FILE', '文件是空的，请重新选择')
  const id = newId(now.getTime())
  const [extension = ''] = /^\.[a-z\d]{1,8}$/i.exec(extname(file.title)) ?? []
  const type = await typeOf(received.path, extension)
  if (allowedTypes.length > 0 && !allowedTypes.includes(type))
    throw refuse(422, 'FILE_TYPE_NOT_ALLOWED', '平台未开放上传此类型的文件，请转换格式后重试')
  const row = {
    ...file,
    id,
    bucket,
    name: id + extension.toLowerCase(),
    type,
    size: received.size,
    sha256: received.sha256,
    createdAt: now,
  }
  const folder = folderOf(settings, row.workspaceId)
  await mkdir(folder, { recursive: true })
  await transact(async (db) => {
    if (!hasRoom) await takeRoom(db, settings, { userId: row.createdBy, size: row.size }, now)
    await db.insert(files).values(row)
  })
  const path = join(folder, row.name)
  try {
    await rename(received.path, path)
    // The folder may be new itself.
    for (const changed of [folder, dirname(folder)]) await engrave(changed)
  } catch (error) {
    await rm(path, { force: true })
    await transact((db) => db.delete(files).where(eq(files.id, id)))
    throw error
  }
  return row
}

/** The names in a folder outlast a power cut only once the folder itself is on the disk. */
export async function engrave(folder: string): Promise<void> {
  const handle = await open(folder)
  try {
    await handle.sync()
  } finally {
    await handle.close()
  }
}

/** What content alone can't tell: text, and the kinds of document that share a container. */
const byExtension: Record<string, Record<string, string>> = {
  text: {
    '.csv': 'text/csv',
    '.md': 'text/markdown',
    '.json': 'application/json',
    '.xml': 'application/xml',
    '.html': 'text/html',
    '.svg': 'image/svg+xml',
  },
  'application/zip': { '.ofd': 'application/ofd' },
  'application/x-cfb': { '.doc': 'application/msword', '.xls': 'application/vnd.ms-excel' },
}

const head = 8192

async function typeOf(path: string, extension: string): Promise<string> {
  const found = await fileTypeFromFile(path)
  const known = found?.mime ?? ((await beginningOf(path)).includes(0) ? 'application/octet-stream' : 'text')
  return byExtension[known]?.[extension.toLowerCase()] ?? (known === 'text' ? 'text/plain' : known)
}

async function beginningOf(path: string): Promise<Buffer> {
  const handle = await open(path)
  try {
    const { buffer, bytesRead } = await handle.read(Buffer.alloc(head), 0, head, 0)
    return buffer.subarray(0, bytesRead)
  } finally {
    await handle.close()
  }
}
