/*
 * Finds the newest version of an .xlsx workbook that was sent in a chat. workbookNamed picks one
 * of the sent files, then follows completed update plans from each address to the address made
 * from it, and loads the file where that chain ends. Versions are numbered by counting these
 * steps.
 */
import { and, desc, eq, sql } from 'drizzle-orm'
import type { Db } from '../../core/database/database.ts'
import { type FileRow, usableFile } from '../../core/files/files.ts'
import { refuse } from '../../core/refusal.ts'
import { filesOfChat } from '../conversations/attachments.ts'
import { actionPlans } from '../tables.ts'
import type { Preparing } from '../tool.ts'

export const updatePlan = 'update_workbook_cells'
const workbookType = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'

/** The version that was last made of a file, if any. */
async function madeFrom(db: Db, userId: string, address: string): Promise<string | undefined> {
  const isOfFile = sql`${actionPlans.input} ->> 'file_url' = ${address}`
  // A plan in another status makes no link, so the chain ends at the last version whose plan is
  // completed.
  const isMade = and(eq(actionPlans.toolName, updatePlan), eq(actionPlans.status, 'completed'), isOfFile)
  const [plan] = await db
    .select({ made: sql<string>`${actionPlans.input} ->> 'new_file_url'` })
    .from(actionPlans)
    .where(and(eq(actionPlans.userId, userId), isMade))
    .orderBy(desc(actionPlans.executedAt))
    .limit(1)
  return plan?.made
}

interface Workbook {
  file: FileRow
  /** What was uploaded is the first. */
  version: number
}

/** The newest version of a workbook that was sent in the conversation: the one of that name, else the last. */
export async function workbookNamed(
  db: Db,
  { run, userId, member }: Pick<Preparing, 'run' | 'userId' | 'member'>,
  name: string | undefined,
): Promise<Workbook> {
  const sent = (await filesOfChat(db, run.chatId)).filter((file) => /\.xlsx$/i.test(file.name))
  // Without a name every file matches, so the order in which filesOfChat gives them decides.
  const found = sent.find((file) => !name || file.name === name || file.url === name)
  if (!found) {
    const named = sent.length > 0 ? `，已有：${[...new Set(sent.map((file) => file.name))].join('、')}` : ''
    throw refuse(404, 'WORKBOOK_MISSING', `对话中没有这份 .xlsx 工作簿，请先上传${named}`.slice(0, 200))
  }
  let [address, version] = [found.url, 1]
  // With plans from a to b and from b to c, an upload a ends at c as version 3.
  for (let next = await madeFrom(db, userId, address); next; next = await madeFrom(db, userId, next)) {
    address = next
    version++
  }
  const file = await usableFile(db, { user: { id: userId }, member }, address)
  // The name was checked at the upload, the type only here, on the newest version.
  if (file.type === workbookType) return { file, version }
  throw refuse(422, 'WORKBOOK_UNREADABLE', `“${file.title}”不是 .xlsx 工作簿，请另存后重新上传`)
}
