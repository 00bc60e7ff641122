import { createHash } from 'node:crypto'
import { mkdir, open, rename } from 'node:fs/promises'
import { extname, join } from 'node:path'
import { fileTypeFromBuffer } from 'file-type'
import { type FileBucket, LARGEST_FILE } from '#domain/files.ts'
import type { Db } from './database.ts'
import { type FileRow, folderOf } from './files.ts'
import { newId } from './ids.ts'
import { refuse } from './refusal.ts'
import type { Settings } from './settings.ts'
import { files } from './tables.ts'

interface NewFile {
  workspaceId: string
  createdBy: string
  bucket?: FileBucket
  title: string
  bytes: Uint8Array
}

/** Keeps a file of whatever origin; one that was written for a transaction that fails is only wasted space. */
export async function storeFile(
  db: Db,
  settings: Settings,
  { bytes, bucket = 'default', ...file }: NewFile,
  now: Date,
): Promise<FileRow> {
  if (bytes.length === 0) throw refuse(422, 'EMPTY_FILE', '文件是空的，请重新选择')
  if (bytes.length > LARGEST_FILE) throw refuse(413, 'TOO_LARGE', '文件不能超过 50MB，请压缩或拆分后重试')
  const id = newId(now.getTime())
  const [extension = ''] = /^\.[a-z\d]{1,8}$/i.exec(extname(file.title)) ?? []
  const row = {
    ...file,
    id,
    bucket,
    name: id + extension.toLowerCase(),
    type: await typeOf(bytes, extension),
    size: bytes.length,
    sha256: createHash('sha256').update(bytes).digest('hex'),
    createdAt: now,
  }
  await write(folderOf(settings, row.workspaceId), row.name, bytes)
  await db.insert(files).values(row)
  return row
}

/** Complete on the disk before a row speaks of it. */
async function write(folder: string, name: string, bytes: Uint8Array): Promise<void> {
  await mkdir(folder, { recursive: true })
  const draft = join(folder, `${name}.part`)
  const handle = await open(draft, 'wx', 0o600)
  try {
    await handle.writeFile(bytes)
    await handle.sync()
  } finally {
    await handle.close()
  }
  await rename(draft, join(folder, name))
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

async function typeOf(bytes: Uint8Array, extension: string): Promise<string> {
  const found = await fileTypeFromBuffer(bytes)
  const known = found?.mime ?? (bytes.subarray(0, 8192).includes(0) ? 'application/octet-stream' : 'text')
  return byExtension[known]?.[extension.toLowerCase()] ?? (known === 'text' ? 'text/plain' : known)
}
