import { useEffect, useState } from 'react'
import type { BankTransactionDetail } from '#domain/banking/lines/api.ts'
import type { JournalEntry } from '#domain/bookkeeping/api.ts'
import { bookAmountsOf, isBlankEntryLine, type TypedLine } from '#domain/bookkeeping/vouchers.ts'
import type { ExchangeRate } from '#domain/currency/api.ts'
import { parseAmount, toDecimal } from '#domain/money.ts'
import { SettlementCurrencyOptions } from '#domain/options.ts'
import { recordOf } from '#domain/records.ts'
import type { VoucherContent } from '../vouchers.ts'
import { useExchangeRates } from './entry-help.ts'

type SentLine = VoucherContent['lines'][number]
/** Whoever wrote the line has said it; the form keeps it. */
type Dimensions = Pick<SentLine, 'department_id' | 'project_id' | 'partner_id'>

export interface ManualEntryLine extends Required<TypedLine>, Dimensions {
  /** Only to tell the lines of the form apart. */
  id: string
  /** Of the account as it was chosen. */
  account_code?: string | undefined
  description: string
}

export interface ManualEntry {
  date: string
  description: string
  lines: ManualEntryLine[]
}

export type LineChange = Partial<Omit<ManualEntryLine, 'id'>>

const domestic = { transaction_currency: '', transaction_debit: '', transaction_credit: '', exchange_rate_id: '' }
const blank = { account_id: '', description: '', debit_amount: '', credit_amount: '', ...domestic }

let lastLine = 0
const newLine = (content: LineChange = {}): ManualEntryLine => {
  lastLine += 1
  return { ...blank, ...content, id: `line-${lastLine}` }
}

export const blankEntry = (date: string): ManualEntry => ({ date, description: '', lines: [newLine(), newLine()] })

/** Nothing stands in an empty field rather than a zero that would have to be typed over. */
const typed = (amount = ''): string => (parseAmount(amount) === 0n ? '' : amount)

type KeptLine = Omit<SentLine, 'transaction_currency'> & { transaction_currency?: string }

const dimensionsOf = ({ department_id, project_id, partner_id }: Dimensions): Dimensions => ({
  ...(department_id && { department_id }),
  ...(project_id && { project_id }),
  ...(partner_id && { partner_id }),
})

const lineFrom = ({ account_id, account_code, description = '', debit, credit, ...more }: KeptLine): ManualEntryLine =>
  newLine({
    account_id,
    account_code,
    description,
    debit_amount: typed(debit),
    credit_amount: typed(credit),
    transaction_currency: more.transaction_currency ?? '',
    transaction_debit: typed(more.transaction_debit),
    transaction_credit: typed(more.transaction_credit),
    exchange_rate_id: more.exchange_rate_id ?? '',
    ...dimensionsOf(more),
  })

export const entryFrom = ({ entry_date, description, lines }: JournalEntry): ManualEntry => ({
  date: entry_date,
  description,
  lines: lines.map(({ description, debit_amount: debit, credit_amount: credit, ...line }) =>
    lineFrom({ ...line, account_code: line.account.code, description: description ?? '', debit, credit }),
  ),
})

/** Of a voucher that no service has seen yet. */
export const entryFromDraft = ({ date, description, lines }: VoucherContent): ManualEntry => ({
  date,
  description,
  lines: lines.map(lineFrom),
})

/** A voucher whose page has ended, as `useKeptDraft` has kept it. */
export function entryFromKept(kept: unknown): ManualEntry | undefined {
  const { date, description, lines } = recordOf(kept)
  if (typeof date !== 'string' || typeof description !== 'string' || !Array.isArray(lines)) return undefined
  return { date, description, lines: lines.map((line) => newLine(recordOf(line))) }
}

const isBookable = (currency: string): boolean => SettlementCurrencyOptions.some(({ value }) => value === currency)

/** The first two lines of a voucher for money that came or went. What it was for is the accountant's to choose. */
export function prefillLinesFromBankTransaction(
  { transaction_type, amount, currency, description, ledger_account_id: bank }: BankTransactionDetail,
  functionalCurrency: string,
): Pick<ManualEntry, 'description' | 'lines'> {
  const isReceipt = transaction_type === 'credit'
  const memo = description.trim() || (isReceipt ? '银行收款' : '银行付款')
  const sides = isReceipt ? ['银行收款：', '收入或应收：'] : ['费用或应付：', '银行付款：']
  const amounts = (side: 'debit' | 'credit'): LineChange => {
    if (currency === functionalCurrency) return { [`${side}_amount`]: typed(amount) }
    // An amount in a currency without rates can't be told in the books' own.
    return isBookable(currency) ? { transaction_currency: currency, [`transaction_${side}`]: typed(amount) } : {}
  }
  return {
    description: memo,
    lines: [
      newLine({ account_id: isReceipt ? bank : '', description: sides[0] + memo, ...amounts('debit') }),
      newLine({ account_id: isReceipt ? '' : bank, description: sides[1] + memo, ...amounts('credit') }),
    ],
  }
}

/** Book amounts follow from the foreign ones. Until the rates of the day have come, the chosen one waits for them. */
export function withConversion(line: ManualEntryLine, rates: readonly ExchangeRate[] | undefined): ManualEntryLine {
  if (!line.transaction_currency) return line
  const rate = rates?.find(({ id }) => id === line.exchange_rate_id)
  if (!rate)
    return { ...line, exchange_rate_id: rates ? '' : line.exchange_rate_id, debit_amount: '', credit_amount: '' }
  const { debit, credit } = bookAmountsOf(line, rate.rate)
  return { ...line, debit_amount: typed(toDecimal(debit)), credit_amount: typed(toDecimal(credit)) }
}

const ofConversion = ['transaction_debit', 'transaction_credit', 'exchange_rate_id'] as const

export function changeLine(
  line: ManualEntryLine,
  change: LineChange,
  rates: readonly ExchangeRate[] | undefined,
): ManualEntryLine {
  const { transaction_currency: currency } = change
  if (currency === '') return { ...line, ...change, ...domestic }
  if (currency) return { ...line, ...domestic, debit_amount: '', credit_amount: '', transaction_currency: currency }
  const changed = { ...line, ...change }
  return ofConversion.some((field) => field in change) ? withConversion(changed, rates) : changed
}

/** Lines that were saved with the summary of the voucher keep to it. */
export const withDescription = (entry: ManualEntry, description: string): ManualEntry => ({
  ...entry,
  description,
  lines: entry.lines.map((line) =>
    line.description !== '' && line.description === entry.description ? { ...line, description } : line,
  ),
})

/** What is sent; blank lines stay behind. */
export const contentOf = ({ date, description, lines }: ManualEntry): VoucherContent => ({
  date,
  description: description.trim(),
  lines: lines
    .filter((line) => !isBlankEntryLine(line))
    .map((line) => ({
      account_id: line.account_id,
      ...(line.account_code && { account_code: line.account_code }),
      debit: line.debit_amount,
      credit: line.credit_amount,
      description: line.description.trim() || description.trim(),
      ...(line.transaction_currency && {
        transaction_currency: line.transaction_currency as (typeof SettlementCurrencyOptions)[number]['value'],
        transaction_debit: line.transaction_debit || '0',
        transaction_credit: line.transaction_credit || '0',
        exchange_rate_id: line.exchange_rate_id,
      }),
      ...dimensionsOf(line),
    })),
})

/** What a person types into a voucher, until it is saved. A `kept` one was typed earlier. */
export function useManualEntry(start: () => ManualEntry, kept?: ManualEntry) {
  const [entry, setEntry] = useState(() => kept ?? start())
  const [isTouched, setTouched] = useState(kept !== undefined)
  const rates = useExchangeRates(entry.date).data

  useEffect(() => {
    // A rate of another day no longer applies, nor does what it made of the amounts.
    if (rates) setEntry((present) => ({ ...present, lines: present.lines.map((line) => withConversion(line, rates)) }))
  }, [rates])

  const change = (next: (present: ManualEntry) => ManualEntry) => {
    setTouched(true)
    setEntry(next)
  }
  return {
    entry,
    rates: rates ?? [],
    isTouched,
    setDate: (date: string) => change((present) => ({ ...present, date })),
    setDescription: (description: string) => change((present) => withDescription(present, description)),
    addLine: () => change((present) => ({ ...present, lines: [...present.lines, newLine()] })),
    removeLine: (id: string) =>
      change((present) =>
        present.lines.length <= 2 ? present : { ...present, lines: present.lines.filter((line) => line.id !== id) },
      ),
    updateLine: (id: string, changed: LineChange) =>
      change((present) => ({
        ...present,
        lines: present.lines.map((line) => (line.id === id ? changeLine(line, changed, rates) : line)),
      })),
    /** Anew, with nothing typed yet. */
    begin: (content: ManualEntry) => {
      setTouched(false)
      setEntry(content)
    },
    fill: (content: Partial<ManualEntry>) => setEntry((present) => ({ ...present, ...content })),
  }
}
export type ManualEntryState = ReturnType<typeof useManualEntry>
