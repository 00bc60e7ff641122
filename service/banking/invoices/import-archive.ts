/*
 * Turns a ZIP archive of invoice XML into stored invoices and reports on each file as stored,
 * duplicate or failed. Files are first read and judged one by one without storing anything; the
 * good ones then go through storePortion in portions, which all add to the same result. Each
 * portion looks up known numbers, keeps the original files and then adds the invoices, in separate
 * transactions. If a later portion throws, the earlier ones stay, and the same archive sent again
 * reports them as duplicates.
 */
import { rm } from 'node:fs/promises'
import { setImmediate } from 'node:timers/promises'
import { and, inArray, ne } from 'drizzle-orm'
import type { VatInvoiceImportResult } from '#domain/banking/invoices/api.ts'
import { issueDayProblem } from '#domain/banking/invoices/invoice-form.ts'
import { formatAmount, toDecimal } from '#domain/money.ts'
import { companyDay } from '../../core/companies/company-day.ts'
import type { Db } from '../../core/database/database.ts'
import { fairTurns, type Whose } from '../../core/fair-turns.ts'
import { addressOf, type FileReader, linkFiles } from '../../core/files/files.ts'
import { takeRoom } from '../../core/files/quotas.ts'
import { storeFile } from '../../core/files/store-file.ts'
import { receiveContent } from '../../core/http/receive-form.ts'
import type { Transact } from '../../core/http/serve.ts'
import { refuse } from '../../core/refusal.ts'
import type { Service } from '../../core/service.ts'
import { workspaces } from '../../core/tables.ts'
import { readXmlArchive } from '../../file-formats/index.ts'
import { businessVatInvoices } from '../tables.ts'
import { invoiceOfFile } from './invoice-of-file.ts'
import { checkMainland, type NewInvoice, originals, storeInvoices } from './store-invoices.ts'

const mostFiles = 5000
/** As many as are stored in one transaction, so that colleagues who enter invoices needn't wait for all. */
const portion = 500

interface Import {
  reader: FileReader
  whose: Whose
  transact: Transact
  service: Service
  now: Date
}

interface Found {
  invoice: NewInvoice
  name: string
  content: Uint8Array
}

/** Reads the tax authority's files out of a ZIP archive. Each of them stands or fails alone. */
export async function importArchive(path: string, call: Import): Promise<VatInvoiceImportResult> {
  // Asked before the archive is opened, so a company without a tax number is told that first.
  const own = await call.transact(ownTaxNumbers)
  // Taken once, so all files are judged against the same day even if midnight passes meanwhile.
  const today = await call.transact((db) => companyDay(db, call.now))
  const files = await readXmlArchive(path, mostFiles, call.whose)
  if (files.length === 0) {
    throw refuse(422, 'ARCHIVE_WITHOUT_INVOICES', '压缩包中没有 XML 文件，请上传从电子税务局下载的发票 XML')
  }
  const result: VatInvoiceImportResult = { success: [], duplicates: [], failed: [] }
  const found: Found[] = []
  for (const file of files) {
    // Others are served in between.
    await setImmediate()
    // Some packers write backslashes between folders, so the name is cut at either kind.
    const name = file.name.split(/[\\/]/).at(-1) ?? ''
    const invoice = 'problem' in file ? file.problem : invoiceOfFile(file.text, own)
    // A string here is the reason why a file failed; only a real invoice gets its issue day
    // checked.
    const problem = typeof invoice === 'string' ? invoice : issueDayProblem(invoice.issue_date, today)
    if (problem) result.failed.push({ filename: name, error: problem })
    else if (typeof invoice === 'object' && 'content' in file) found.push({ invoice, name, content: file.content })
  }
  // 1,200 invoices go in as 500, 500 and 200, one portion after the other, so that a later one
  // finds the numbers stored by an earlier one.
  for (let start = 0; start < found.length; start += portion) {
    await storePortion(call, found.slice(start, start + portion), result)
  }
  return result
}

async function ownTaxNumbers(db: Db): Promise<ReadonlySet<string>> {
  await checkMainland(db)
  const [company] = await db.select().from(workspaces)
  const numbers = [company?.unifiedSocialCreditCode, company?.taxRegistrationNumber].filter((number) => !!number)
  // Either number is enough. Both are put in capitals, so that the case in which they were typed
  // doesn't matter.
  if (numbers.length > 0) return new Set(numbers.map((number) => String(number).toUpperCase()))
  throw refuse(409, 'TAX_NUMBER_MISSING', '请先在工作区设置中填写统一社会信用代码，才能判断发票是销项还是进项')
}

async function storePortion(call: Import, portion: readonly Found[], result: VatInvoiceImportResult): Promise<void> {
  const known = await call.transact((db) => knownInvoices(db, portion))
  // Spares storing files for invoices already known. It doesn't settle what is a duplicate: a
  // number that comes twice in this portion passes twice, and another import may be storing it
  // right now.
  const news = portion.filter(({ invoice }) => !known.has(invoice.invoice_number))
  const stored = await withOriginals(call, news)
  // Invoices and the links to their files are stored together or not at all.
  const rows = await call.transact(async (db) => {
    const added = await storeInvoices(db, call.reader.member.workspaceId, stored, call.now)
    await Promise.all(
      added.map(({ id, attachmentUrl }) => linkFiles(db, call.reader, originals, id, [attachmentUrl ?? ''])),
    )
    return added
  })
  // Only the rows that storeInvoices returns count as added, whatever the lookup said before.
  const added = new Set(rows.map(({ invoiceNumber }) => invoiceNumber))
  for (const { invoice } of portion) {
    const { invoice_code = '', invoice_number, seller_name, amount_incl_tax } = invoice
    // The second one of the same number in this archive is a duplicate, too.
    if (added.delete(invoice_number)) {
      // Lets a second file of this number be compared with the total just stored.
      known.set(invoice_number, amount_incl_tax)
      result.success.push({ seller_name, invoice_code, invoice_number, amount_incl_tax })
    } else {
      // The total is undefined when another import stored the number after the lookup;
      // duplicateReason then takes the file's own total and gives the plain reason.
      const reason = duplicateReason(amount_incl_tax, known.get(invoice_number))
      result.duplicates.push({ invoice_code, invoice_number, reason })
    }
  }
}

/** Somebody may have typed the invoice before, and mistyped its amount. */
const duplicateReason = (total: string, known = total): string =>
  known === total
    ? '台账中已有这张发票'
    : `台账中已有这张发票，但价税合计是 ${formatAmount(known)}，文件中是 ${formatAmount(total)}，请核对`

/** Their totals by their numbers. */
async function knownInvoices(db: Db, portion: readonly Found[]): Promise<Map<string, string>> {
  // Void invoices are left out, since their numbers are free again.
  const numbers = portion.map(({ invoice }) => invoice.invoice_number)
  const rows = await db
    .select({ number: businessVatInvoices.invoiceNumber, total: businessVatInvoices.amountInclTax })
    .from(businessVatInvoices)
    .where(and(inArray(businessVatInvoices.invoiceNumber, numbers), ne(businessVatInvoices.status, 'void')))
  return new Map(rows.map(({ number, total }) => [number, toDecimal(total)]))
}

/**
 * A portion asks for all its files at once; these limits decide how many are really being stored
 * at a time.
 */
const inTurn = fairTurns('invoices of archives', { atOnce: 16, perPerson: 4, perCompany: 8 })

/** Keeps each file as it came: its signature holds for these bytes alone. */
async function withOriginals(
  { reader, transact, service, now }: Import,
  portion: readonly Found[],
): Promise<NewInvoice[]> {
  const { settings } = service
  const userId = reader.user.id
  const { workspaceId } = reader.member
  const size = portion.reduce((total, { content }) => total + content.length, 0)
  // Room is taken once for the whole portion, before any file is stored; hasRoom below passes that
  // on to storeFile.
  if (size > 0) await transact((db) => takeRoom(db, settings, { userId, size }, now))
  return Promise.all(
    portion.map(({ invoice, name, content }) =>
      inTurn({ userId, workspaceId }, async () => {
        const received = await receiveContent(settings, name, content)
        const file = {
          workspaceId,
          createdBy: reader.user.id,
          bucket: 'invoices',
          title: name,
          received,
          hasRoom: true,
        } as const
        try {
          return { ...invoice, attachmentUrl: addressOf(await storeFile(transact, settings, file, now)) }
        } finally {
          // The received file is removed whether storing worked or not; with force, one already
          // gone is no error.
          await rm(received.path, { force: true })
        }
      }),
    ),
  )
}
