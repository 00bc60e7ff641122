/*
 * Binds an uploaded workbook to a correction task and later loads its figures. Binding stores just
 * the address, name and SHA-256 of the file and puts the task into IMPORTING. Preflight and import
 * both go through readBound, which compares the stored fingerprint with the file on disk before
 * parsing. Import then adds the differences against the books and moves the task on to the user's
 * confirmation. Files are read between transactions, so the task's version is carried from the
 * first transaction to the second.
 */
import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { fromItsStart, sumsIn } from '#domain/ledgers/books.ts'
import { balanceSheet, formsFor } from '#domain/ledgers/statements/sheets.ts'
import { type Cents, toCents, toDecimal } from '#domain/money.ts'
import { differencesOf } from '#domain/tax/corrections/differences.ts'
import { preflightOf } from '#domain/tax/corrections/preflight.ts'
import { RebindableTaxCorrections } from '#domain/tax/corrections/statuses.ts'
import type { TaxCorrectionTask, WorkbookPreflight } from '#domain/tax/corrections/task.ts'
import {
  type CheckedWorkbook,
  type CorrectionWorkbook,
  readCorrectionWorkbook,
} from '#domain/tax/corrections/workbook.ts'
import { CorrectionSheets, MostWorkbookRows } from '#domain/tax/corrections/workbook-sheets.ts'
import type { Db } from '../../core/database/database.ts'
import { type FileRow, findFile, linkFiles, pathOf, usableFile } from '../../core/files/files.ts'
import type { Transact } from '../../core/http/serve.ts'
import { tableWorkbook } from '../../core/http/workbooks.ts'
import { refuse } from '../../core/refusal.ts'
import type { Settings } from '../../core/settings.ts'
import { readSheets } from '../../file-formats/index.ts'
import { readBooks } from '../../ledgers/index.ts'
import { mainlandCompany } from '../company.ts'
import type { BoundWorkbook, LoadedWorkbook } from './tables.ts'
import { type Acting, correctionFiles, findTask, notAsExpected, saveTask, takeTask } from './tasks.ts'

const workbookType = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'

/** A file that a person may use, and that can be a workbook at all. */
export async function workbookFile({ db, member, userId }: Acting, address: string): Promise<FileRow> {
  const file = await usableFile(db, { user: { id: userId }, member }, address)
  // The recorded media type decides, not the name: a file called a.xlsx that is stored under
  // another type is refused.
  if (file.type === workbookType) return file
  throw refuse(422, 'WORKBOOK_UNREADABLE', `“${file.title}”不是 .xlsx 工作簿，请按空白底稿的格式另存后重新上传`)
}

/** Another workbook begins anew: whatever came of the one before is void, until the return is submitted. */
export async function bindWorkbook(acting: Acting, taskId: string, address: string): Promise<TaxCorrectionTask> {
  const { db, member, userId } = acting
  // The file is checked before the task is touched, so an unusable one leaves the former binding
  // as it was.
  const { title, sha256 } = await workbookFile(acting, address)
  // Read ahead of taking the task, for two reasons: takeTask needs the version, and the former
  // status decides below which event is recorded.
  const before = await findTask(db, taskId)
  const task = await takeTask(db, taskId, RebindableTaxCorrections, before.version)
  // The link is keyed by the task and not by the file, so each workbook bound to this task uses
  // the same key.
  await linkFiles(db, { user: { id: userId }, member }, correctionFiles, `${task.id}:workbook`, [address])
  // Everything that was derived from the former workbook is emptied together. If the disclosure or
  // the authorization stayed, consent given to the old figures would stand beside new ones. The
  // round goes up by one, so a task in round 1 continues in round 2.
  const change = {
    status: 'IMPORTING',
    source: { fileUrl: address, fileName: title, sha256 },
    workbook: null,
    round: task.round + 1,
    position: null,
    handoff: null,
    run: null,
    observation: null,
    disclosure: null,
    authorizedAt: null,
    authorizedBy: null,
  } as const
  // True as well when a bound workbook is replaced before it was loaded, since the task is then
  // still in IMPORTING. The other event marks a rebinding after loading.
  const isFirst = before.status === 'IMPORTING'
  return saveTask(acting, task, change, isFirst ? 'workbook_source_bound' : 'confirmation_workbook_updated')
}

/**
 * Carries transact and not an open database handle, so that reading and parsing a file doesn't
 * hold a transaction open.
 */
interface Reading {
  transact: Transact
  settings: Settings
  member: { workspaceId: string }
  user: { id: string }
}

/** The bytes themselves are compared: a backup may have brought another file to the same place. */
async function readBound(
  { transact, settings, member, user }: Reading,
  source: BoundWorkbook,
): Promise<CheckedWorkbook> {
  const file = await transact((db) => findFile(db, source.fileUrl))
  // A file that cannot be read from disk counts as missing, and thereby ends in the same refusal
  // as a changed one.
  const bytes = file && (await readFile(pathOf(settings, file)).catch(() => undefined))
  if (!file || !bytes || createHash('sha256').update(bytes).digest('hex') !== source.sha256) {
    throw refuse(409, 'WORKBOOK_CHANGED', '底稿文件已丢失或与绑定时不一致，请重新上传并绑定')
  }
  const whose = { userId: user.id, workspaceId: member.workspaceId }
  // Parsing comes after the comparison, and the number of rows is limited by MostWorkbookRows.
  return readCorrectionWorkbook(await readSheets(pathOf(settings, file), MostWorkbookRows, whose))
}

/** Null where no workbook waits for being loaded. */
export async function preflight(reading: Reading, taskId: string): Promise<WorkbookPreflight | null> {
  const { status, source } = await reading.transact((db) => findTask(db, taskId))
  return status === 'IMPORTING' && source ? preflightOf(await readBound(reading, source)) : null
}

/**
 * Works in three steps: read the task, read and check the file outside a transaction, then save in
 * a second one. The caller passes actingIn because the acting person has to be tied to the
 * database handle of that second transaction.
 */
export async function importWorkbook(
  reading: Reading,
  taskId: string,
  actingIn: (db: Db) => Acting,
): Promise<TaxCorrectionTask> {
  const seen = await reading.transact((db) => findTask(db, taskId))
  const { status, source, version, fiscalYear } = seen
  if (status !== 'IMPORTING') throw notAsExpected(seen)
  if (!source) throw refuse(409, 'WORKBOOK_MISSING', '尚未绑定底稿，请在对话中上传底稿并要求助手绑定')
  const { workbook, blockers } = await readBound(reading, source)
  // The message quotes the first blocker, cut to 120 characters, and adds the total if there are
  // more: with three it ends in “等 3 个问题”. The full list goes along as data.
  if (blockers.length > 0) {
    const more = blockers.length > 1 ? `等 ${blockers.length} 个问题` : ''
    const message = `底稿未通过检查：${blockers[0]?.slice(0, 120)}${more}，请更正后重新绑定`
    throw refuse(422, 'WORKBOOK_BLOCKED', message, { blockers })
  }
  return reading.transact(async (db) => {
    // The version is the one from before the file was read, which ties the figures about to be
    // saved to the binding they came from.
    const task = await takeTask(db, taskId, ['IMPORTING'], version)
    const loaded = loadedFrom(source, workbook, await assetsInBooks(db, fiscalYear))
    return saveTask(
      actingIn(db),
      task,
      { status: 'WAITING_FOR_DATA_CONFIRMATION', workbook: loaded },
      'workbook_loaded',
    )
  })
}

/**
 * Shapes the parsed workbook for storage. A field that lacks its original or proposed amount gets
 * zero, and amounts in cents turn into decimals. The assets may be undefined, which is left to
 * differencesOf.
 */
const loadedFrom = (
  { fileName, sha256 }: BoundWorkbook,
  workbook: CorrectionWorkbook,
  assets: Cents | undefined,
): LoadedWorkbook => ({
  fileName,
  sha256,
  ...differencesOf(workbook, assets),
  fields: workbook.fields.map(({ original = 0n, proposed = 0n, ...field }) => ({
    ...field,
    original: toDecimal(original),
    proposed: toDecimal(proposed),
  })),
  costs: workbook.costs,
})

/** As the balance sheet of the company tells them at the year's end; undefined where its books begin later. */
async function assetsInBooks(db: Db, year: number): Promise<Cents | undefined> {
  const days = { start: `${year}-01-01`, end: `${year}-12-31` }
  const books = await readBooks(db, [days])
  const sums = sumsIn(books, days)
  // Days are ISO texts, so comparing them as text follows the calendar. Books that open on
  // 2024-01-01 tell nothing about 2023, whereas an opening on 2023-07-01 still gives a total for
  // that year's end.
  if (sums.length === 0 || (books.openingDay && days.end < books.openingDay)) return undefined
  const { jurisdictionProfile, accountingStandard } = await mainlandCompany(db)
  // The form of the balance sheet depends on the company's jurisdiction and accounting standard,
  // so both are looked up before the total is taken.
  const { balanceSheet: form } = formsFor(jurisdictionProfile.jurisdiction, accountingStandard)
  return toCents(balanceSheet(form, fromItsStart(sums), true).assets.total_assets.current_amount)
}

const widths = { usual: 18 }

/** Always the same, so it is made once. */
let empty: Promise<Uint8Array<ArrayBuffer>> | undefined
/**
 * The promise is kept and not its result, so callers that arrive while the workbook is being made
 * share the same work.
 */
export const emptyWorkbook = (): Promise<Uint8Array<ArrayBuffer>> => {
  // Rows are filled up with null to the number of titles: two cells under four titles get two
  // nulls, which keeps each row as wide as its heading.
  empty ??= tableWorkbook(
    CorrectionSheets.map(({ name, titles, rows }) => ({
      sheet: name,
      columns: titles.map((title) => ({ title, width: widths.usual })),
      rows: rows.map((cells) => titles.map((_, place) => cells[place] ?? null)),
    })),
  )
  return empty
}
