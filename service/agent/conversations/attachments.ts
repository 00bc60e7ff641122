import { and, desc, eq, gt, inArray, lte, max, sql } from 'drizzle-orm'
import type { StoredFile } from '#domain/files.ts'
import type { ModelMessage } from '../../ai/index.ts'
import { memberNow } from '../../core/access/access.ts'
import type { Db } from '../../core/database/database.ts'
import {
  addressOf,
  describeFile,
  type FileReader,
  type FileRow,
  fileHolder,
  findFile,
  linkFiles,
  openFileOf,
  pathOf,
} from '../../core/files/files.ts'
import { fileLinks, files } from '../../core/files/tables.ts'
import type { Transact } from '../../core/http/serve.ts'
import { notFound } from '../../core/refusal.ts'
import type { Service } from '../../core/service.ts'
import { type Contents, invoiceNumberIn, readDocument, shortened } from '../../file-formats/index.ts'
import { actionPlans, agentDocuments, agentMessages, agentRuns } from '../tables.ts'
import type { RunRow } from './conversations.ts'

/** What somebody sent to the assistant opens for them alone. */
const questionFiles = fileHolder(
  'agent_question',
  async ({ db, user, recordId }) => {
    const own = and(eq(agentMessages.userId, user.id), eq(agentMessages.runId, recordId))
    return (await db.$count(agentMessages, own)) > 0
  },
  { isPersonal: true },
)

/** Ties files to the question that brings them; refused where one isn't open to whoever asks. */
export async function takeFiles(db: Db, reader: FileReader, runId: string, addresses: string[]): Promise<StoredFile[]> {
  if (addresses.length === 0) return []
  await linkFiles(db, reader, questionFiles, runId, addresses)
  const files: StoredFile[] = []
  for (const address of new Set(addresses)) {
    const file = await findFile(db, address)
    if (file) files.push(describeFile(file))
  }
  return files
}

/** A file that was made for a question goes with its conversation. */
export async function keepWithQuestion(db: Db, workspaceId: string, runId: string, address: string): Promise<void> {
  const file = await findFile(db, address)
  if (!file) throw notFound('文件')
  const { kind } = questionFiles
  await db.insert(fileLinks).values({ workspaceId, fileId: file.id, kind, recordId: runId }).onConflictDoNothing()
}

/** All that was sent in a chat, the newest first. */
export async function filesOfChat(db: Db, chatId: string): Promise<StoredFile[]> {
  const messages = await db
    .select({ fields: agentMessages.fields })
    .from(agentMessages)
    .where(and(eq(agentMessages.chatId, chatId), sql`${agentMessages.fields} -> 'attachments' is not null`))
    .orderBy(desc(agentMessages.position))
    .limit(mostFiles)
  return messages.flatMap(({ fields }) => fields.attachments ?? [])
}

type Sent = { name: string } & Contents
/** What was sent along in a conversation, by address. */
export type Materials = ReadonlyMap<string, Sent>

const mostFiles = 10
/** Some sixty thousand characters leave every model room for its work. */
const mostText = 60_000

/** Reads the newest files of the run's conversation, with the rights that its person has now. */
export async function readMaterials(service: Service, transact: Transact, run: RunRow): Promise<Materials> {
  const { workspaceId, userId, toolScopes: scopes, chatId } = run
  const found = await transact(async (db) => {
    const sent = (await filesOfChat(db, chatId)).slice(0, mostFiles)
    if (sent.length === 0) return []
    const member = await memberNow(db, { userId, workspaceId, scopes, now: service.now() })
    const files: { url: string; name: string; file: FileRow | undefined }[] = []
    for (const { url, name } of sent) {
      files.push({ url, name, file: await openFileOf(db, { user: { id: userId }, member }, url) })
    }
    return files
  })
  const contents = await Promise.all(
    found.map(({ file }) => (file ? read(service, transact, userId, file) : { problem: '文件已被删除或您已无权查看' })),
  )
  let left = mostText
  const materials = new Map<string, Sent>()
  for (const [index, { url, name }] of found.entries()) {
    const sent = contents[index] as Contents
    if ('text' in sent) {
      materials.set(url, { name, text: shortened(sent.text, left) })
      left = Math.max(0, left - sent.text.length)
    } else materials.set(url, { name, ...sent })
  }
  return materials
}

/** That a document can't be read may have been the machine's fault, but trying again may take long. */
const problemsStandFor = 3_600_000

/** Each document is opened once, however often its conversation comes back to it. */
async function read({ settings, now }: Service, transact: Transact, userId: string, file: FileRow): Promise<Contents> {
  const { workspaceId, id: fileId } = file
  const [kept] = await transact((db) =>
    db
      .select({ contents: agentDocuments.contents, readAt: agentDocuments.createdAt })
      .from(agentDocuments)
      .where(and(eq(agentDocuments.userId, userId), eq(agentDocuments.fileId, fileId))),
  )
  if (kept && ('text' in kept.contents || now().getTime() < kept.readAt.getTime() + problemsStandFor)) {
    return kept.contents
  }
  const contents = await readDocument(pathOf(settings, file), file.type, { userId, workspaceId })
  if ('pictures' in contents) return contents
  const row = { workspaceId, userId, fileId, contents, createdAt: now() }
  const target = [agentDocuments.workspaceId, agentDocuments.userId, agentDocuments.fileId]
  await transact((db) => db.insert(agentDocuments).values(row).onConflictDoUpdate({ target, set: row }))
  return contents
}

export const fileMark = '【附件资料】'

/** What stands in a file is material; it comes as a message of its own, before the words of the person. */
export const materialMessages = (sent: readonly StoredFile[] = [], materials: Materials): ModelMessage[] =>
  sent.flatMap(({ url }): ModelMessage[] => {
    const material = materials.get(url)
    if (!material) return []
    const head = `${fileMark}${material.name}\n`
    if ('pictures' in material) return [{ role: 'user', content: `${head}（图片）`, images: material.pictures }]
    return [
      { role: 'user', content: head + ('text' in material ? material.text : `（无法读取：${material.problem}）`) },
    ]
  })

/**
 * The papers of the voucher that a run proposes: what was sent with its question, and before it since the last plan was
 * decided. `isFresh` leaves the earlier ones out: the person has said that there are none.
 */
export async function papersOf(db: Db, run: { id: string }, isFresh = false): Promise<StoredFile[]> {
  const ofRun = and(eq(agentMessages.runId, agentRuns.id), eq(agentMessages.chatId, agentRuns.chatId))
  const [asked] = await db
    .select({ chatId: agentMessages.chatId, position: agentMessages.position })
    .from(agentRuns)
    .innerJoin(agentMessages, and(ofRun, eq(agentMessages.role, 'user')))
    .where(eq(agentRuns.id, run.id))
  if (!asked) return []
  const ofChat = eq(agentMessages.chatId, asked.chatId)
  const decided = db
    .select({ id: actionPlans.id })
    .from(actionPlans)
    .where(inArray(actionPlans.status, ['completed', 'cancelled']))
  const [last] = await db
    .select({ position: max(agentMessages.position) })
    .from(agentMessages)
    .where(and(ofChat, inArray(agentMessages.planId, decided)))
  const before = isFresh ? asked.position - 1 : (last?.position ?? 0)
  const messages = await db
    .select({ fields: agentMessages.fields })
    .from(agentMessages)
    .where(and(ofChat, gt(agentMessages.position, before), lte(agentMessages.position, asked.position)))
    .orderBy(agentMessages.position)
  const files = messages.flatMap(({ fields }) => fields.attachments ?? [])
  return [...new Map(files.map((file) => [file.url, file])).values()]
}

/** What the files say that somebody has sent, by address; without those that say nothing. */
export async function textsOf(db: Db, userId: string, addresses: readonly string[]): Promise<Map<string, string>> {
  const names = addresses.map((address) => address.split('/').at(-1) ?? '')
  const read = await db
    .select({ bucket: files.bucket, name: files.name, contents: agentDocuments.contents })
    .from(agentDocuments)
    .innerJoin(files, eq(files.id, agentDocuments.fileId))
    .where(and(eq(agentDocuments.userId, userId), inArray(files.name, names)))
  return new Map(
    read.flatMap(({ contents, ...file }) => ('text' in contents ? [[addressOf(file), contents.text]] : [])),
  )
}

/** Of the files that somebody has sent, those that are invoices, by address with their numbers. */
export async function invoiceNumbersOf(
  db: Db,
  userId: string,
  addresses: readonly string[],
): Promise<Map<string, string>> {
  const numbers = new Map<string, string>()
  for (const [address, text] of await textsOf(db, userId, addresses)) {
    const number = invoiceNumberIn(text)
    if (number) numbers.set(address, number)
  }
  return numbers
}
