import { createHash } from 'node:crypto'
import { createWriteStream } from 'node:fs'
import { mkdir, readdir, readFile, rm, stat } from 'node:fs/promises'
import { hostname } from 'node:os'
import { dirname, join } from 'node:path'
import { Readable, Transform } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import { Busboy } from '@fastify/busboy'
import { fileTooLarge, MEGABYTE, uploadTime } from '#domain/files.ts'
import { fairTurns, type Whose } from '../fair-turns.ts'
import { checkSpaceForFiles } from '../free-space.ts'
import { newId } from '../ids.ts'
import { Refusal, refuse } from '../refusal.ts'
import type { Settings } from '../settings.ts'

/** A file that stands on the disk until somebody keeps it. */
export class ReceivedFile extends File {
  constructor(
    readonly path: string,
    name: string,
    override readonly size: number,
    readonly sha256: string,
  ) {
    super([], name)
  }
  override async arrayBuffer(): Promise<ArrayBuffer> {
    return new Uint8Array(await readFile(this.path)).buffer
  }
}

export interface ReceivedForm {
  form: FormData
  /** Removes what nobody has kept. */
  discard: () => Promise<void>
}

const folderOf = ({ DATA_DIR }: Settings): string => join(DATA_DIR, 'files', 'incoming')

/** Each of the others waits before its first byte is read. Browsers hardly send eight at once. */
const inTurn = fairTurns('uploads', { atOnce: 64, perPerson: 8, perCompany: 32 })
const longestWait = 40_000
const usualUpload = 240_000
/** After this the server may cut off without a word whoever sends a file of this size. */
export const arrivalTime = (size: number): number => longestWait + uploadTime(usualUpload, size) + 20_000
/** Any usable line is faster than these 8 KB a second. */
const window = 30_000
const leastInWindow = 240_000

const tooLarge = (limit: number) => refuse(413, 'TOO_LARGE', fileTooLarge(limit))
const unreadable = () => refuse(422, 'VALIDATION_ERROR', '没有收到文件，请重新选择后上传')
const tooSlow = () => refuse(422, 'UPLOAD_TOO_SLOW', '网络过慢，上传已中断，请换用较好的网络或压缩文件后重试')

/** The file that a form brings. */
export function receivedFile(form: FormData): ReceivedFile {
  const file = form.get('file')
  if (!(file instanceof ReceivedFile)) throw unreadable()
  return file
}

/** Such as a full one: no fault of the upload, and something to look into. */
const isOfTheDisk = (error: unknown): boolean => error instanceof Error && 'syscall' in error

/** Writes a form's file to the disk as it arrives: however large it is, and however many come, memory stays free. */
export async function receiveForm(
  request: Request,
  { settings, whose, limit }: { settings: Settings; whose: Whose; limit: number },
): Promise<ReceivedForm> {
  const folder = folderOf(settings)
  await mkdir(folder, { recursive: true })
  const paths: string[] = []
  const discard = async () => {
    for (const path of paths) await rm(path, { force: true })
  }
  try {
    return { form: await inTurn(whose, () => parse(request, { folder, paths, limit }), longestWait), discard }
  } catch (error) {
    await discard()
    throw error instanceof Refusal || isOfTheDisk(error) ? error : unreadable()
  }
}

/** Puts a file there that came inside of another one. */
export async function receiveContent(settings: Settings, name: string, content: Uint8Array): Promise<ReceivedFile> {
  const path = newPathIn(folderOf(settings))
  const { size, sha256 } = await write(Readable.from([content]), path)
  return new ReceivedFile(path, name, size, sha256)
}

const newPathIn = (folder: string): string => join(folder, `${hostname()}-${process.pid}-${newId()}`)

async function parse(
  request: Request,
  { folder, paths, limit }: { folder: string; paths: string[]; limit: number },
): Promise<FormData> {
  const form = new FormData()
  const files: Promise<void>[] = []
  const streams: Readable[] = []
  const parser = new Busboy({
    headers: { 'content-type': request.headers.get('content-type') ?? '' },
    limits: { files: 1, fileSize: limit, fields: 20, fieldSize: 100_000 },
  })
  parser.on('field', (name, value) => form.set(name, value))
  parser.on('file', (field, stream, name) => {
    const path = newPathIn(folder)
    paths.push(path)
    streams.push(stream)
    const written = write(stream, path).then(({ size, sha256 }) => {
      if (stream.truncated) throw tooLarge(limit)
      form.set(field, new ReceivedFile(path, name ?? '', size, sha256))
    })
    // Heard below; until then it must not count as unheard.
    written.catch(() => parser.destroy())
    files.push(written)
  })
  if (!request.body) throw unreadable()
  const read = pipeline(
    Readable.fromWeb(request.body as Parameters<typeof Readable.fromWeb>[0]),
    unlessTooSlow(uploadTime(usualUpload, limit)),
    parser,
  )
  // The parser leaves the file that was arriving open, and whoever writes it would wait for ever.
  read.catch((error) => {
    for (const stream of streams) stream.destroy(error)
  })
  await read.finally(() => Promise.all(files))
  return form
}

/** Whoever hardly sends anything gives up the place that others may wait for. */
function unlessTooSlow(longest: number): Transform {
  let received = 0
  const passing = new Transform({
    transform(chunk: Buffer, _, done) {
      received += chunk.length
      done(null, chunk)
    },
  })
  const end = () => passing.destroy(tooSlow())
  const watch = setInterval(() => {
    if (received < leastInWindow) end()
    received = 0
  }, window)
  const late = setTimeout(end, longest)
  passing.once('close', () => {
    clearInterval(watch)
    clearTimeout(late)
  })
  return passing
}

/** Many large files may arrive at once, so a look before the first byte wouldn't do. */
const betweenChecks = 8 * MEGABYTE

async function write(source: Readable, path: string): Promise<{ size: number; sha256: string }> {
  const hash = createHash('sha256')
  let size = 0
  let checkDue = 0
  const measure = new Transform({
    transform(chunk: Buffer, _, done) {
      hash.update(chunk)
      size += chunk.length
      if (size < checkDue) return done(null, chunk)
      checkDue = size + betweenChecks
      checkSpaceForFiles(dirname(path)).then(() => done(null, chunk), done)
    },
  })
  // On the disk in full before anything speaks of it.
  const file = createWriteStream(path, { flags: 'wx', mode: 0o600, flush: true })
  const closed = new Promise<void>((done) => file.once('close', done))
  // Whoever discards a broken upload must find its file, which may only just be made.
  await pipeline(source, measure, file).finally(() => closed)
  return { size, sha256: hash.digest('hex') }
}

const tenMinutes = 600_000

/** Whether the process that received the file has ended; of other machines only its age tells. */
function isLeft(name: string): boolean {
  const [, host, pid] = /^(.+)-(\d+)-[\da-f-]{36}$/.exec(name) ?? []
  if (host !== hostname() || Number(pid) === process.pid) return false
  try {
    return !process.kill(Number(pid), 0)
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'ESRCH'
  }
}

/** What a crash left. */
export async function clearAbandonedFiles(settings: Settings): Promise<void> {
  const folder = folderOf(settings)
  for (const name of await readdir(folder).catch(() => [])) {
    const path = join(folder, name)
    const found = await stat(path).catch(() => undefined)
    if (found && (isLeft(name) || Date.now() - found.mtimeMs > tenMinutes)) await rm(path, { force: true })
  }
}
