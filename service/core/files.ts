import { createHash, createHmac, timingSafeEqual } from 'node:crypto'
import { mkdir, open, rename, rm } from 'node:fs/promises'
import { extname, join } from 'node:path'
import { and, eq, inArray } from 'drizzle-orm'
import { fileTypeFromBuffer } from 'file-type'
import { type FileBucket, FileBuckets, LARGEST_FILE } from '#domain/files.ts'
import { can, type Member, type SignedIn } from './access.ts'
import type { Db } from './database.ts'
import { newId } from './ids.ts'
import { job } from './jobs.ts'
import { refuse } from './refusal.ts'
import { apart } from './serve.ts'
import type { Settings } from './settings.ts'
import { fileLinks, files } from './tables.ts'

export type FileRow = typeof files.$inferSelect

const folderOf = ({ DATA_DIR }: Settings, workspaceId: string): string => join(DATA_DIR, 'files', workspaceId)

/** Where the bytes are, for work that reads them. */
export const pathOf = (settings: Settings, { workspaceId, name }: FileRow): string =>
  join(folderOf(settings, workspaceId), name)

export const addressOf = ({ bucket, name }: Pick<FileRow, 'bucket' | 'name'>): string => `/uploads/${bucket}/${name}`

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

type MayView = (viewer: { db: Db; user: SignedIn; member: Member; recordId: string }) => boolean | Promise<boolean>

/** A kind of record that files can belong to. */
export interface FileHolder {
  readonly kind: string
}
const viewers = new Map<string, MayView>()

/** Who may view the record may open its files: `fileHolder('journal_entry', ({ member }) => can(member, 'entries:view'))`. */
export function fileHolder(kind: string, mayView: MayView): FileHolder {
  viewers.set(kind, mayView)
  return { kind }
}

interface Reader {
  user: SignedIn
  member: Member
}

export async function mayOpen(db: Db, reader: Reader, file: FileRow): Promise<boolean> {
  if (file.createdBy === reader.user.id || can(reader.member, 'storage:access')) return true
  const links = await db.select().from(fileLinks).where(eq(fileLinks.fileId, file.id))
  for (const { kind, recordId } of links) {
    if (await viewers.get(kind)?.({ db, ...reader, recordId })) return true
  }
  return false
}

/** The file of an address such as records keep; undefined for one of another company. */
export async function findFile(db: Db, address: string): Promise<FileRow | undefined> {
  const { bucket, name } = partsOf(address) ?? {}
  if (!bucket || !name) return undefined
  const [file] = await db
    .select()
    .from(files)
    .where(and(eq(files.bucket, bucket), eq(files.name, name)))
  return file
}

function partsOf(address: string): { bucket: string; name: string } | undefined {
  const { pathname } = new URL(address, 'http://here.invalid')
  const [, bucket = '', name = ''] = /^\/uploads\/([a-z]+)\/([\da-z.-]+)$/.exec(decoded(pathname)) ?? []
  return (FileBuckets as readonly string[]).includes(bucket) ? { bucket, name } : undefined
}

function decoded(path: string): string {
  try {
    return decodeURIComponent(path)
  } catch {
    return ''
  }
}

/**
 * Makes these the files of a record, and no others. Nobody gets to see a file by attaching it to a record of their own:
 * what is new must be open to them already.
 */
export async function linkFiles(
  db: Db,
  reader: Reader,
  { kind }: FileHolder,
  recordId: string,
  addresses: string[],
): Promise<void> {
  const ofRecord = and(eq(fileLinks.kind, kind), eq(fileLinks.recordId, recordId))
  const linked = new Set((await db.select().from(fileLinks).where(ofRecord)).map(({ fileId }) => fileId))
  const wanted = new Set<string>()
  for (const address of addresses) {
    const file = await findFile(db, address)
    if (!file || !(linked.has(file.id) || (await mayOpen(db, reader, file)))) {
      throw refuse(422, 'ATTACHMENT_NOT_FOUND', '附件不存在或您无权使用，请重新上传')
    }
    wanted.add(file.id)
  }
  const gone = [...linked].filter((id) => !wanted.has(id))
  if (gone.length > 0) await db.delete(fileLinks).where(and(ofRecord, inArray(fileLinks.fileId, gone)))
  const { workspaceId } = reader.member
  const rows = [...wanted].filter((id) => !linked.has(id)).map((fileId) => ({ workspaceId, fileId, kind, recordId }))
  if (rows.length > 0) await db.insert(fileLinks).values(rows)
}

const validFor = 5 * 60_000

const signatureOf = ({ TOKEN_SECRET }: Settings, workspaceId: string, path: string, until: string): string =>
  createHmac('sha256', TOKEN_SECRET).update(`file ${workspaceId} ${path} ${until}`).digest('base64url')

/** The path that opens a file, for whoever holds it and for a short while. */
export function signedPath(settings: Settings, file: FileRow, now: Date): string {
  const path = addressOf(file)
  const until = String(now.getTime() + validFor)
  const signature = signatureOf(settings, file.workspaceId, path, until)
  return `${path}?${new URLSearchParams({ workspace: file.workspaceId, until, signature })}`
}

export function isSigned(
  settings: Settings,
  path: string,
  { workspace, until, signature }: { workspace: string; until: string; signature: string },
  now: Date,
): boolean {
  const right = Buffer.from(signatureOf(settings, workspace, path, until))
  const given = Buffer.from(signature)
  return given.length === right.length && timingSafeEqual(given, right) && Number(until) > now.getTime()
}

/** Rows go with their company by themselves; this removes what stands on the disk. */
export const removeFilesOfCompany = job<{ workspaceId: string }>(
  'files of a removed company',
  apart(({ input, service }) => rm(folderOf(service.settings, input.workspaceId), { recursive: true, force: true })),
)
