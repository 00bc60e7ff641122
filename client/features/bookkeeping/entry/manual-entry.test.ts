import { expect, it } from 'vitest'
import type { BankTransactionDetail } from '#domain/banking/lines/api.ts'
import type { JournalEntry } from '#domain/bookkeeping/api.ts'
import type { ExchangeRate } from '#domain/currency/api.ts'
import {
  blankEntry,
  changeLine,
  contentOf,
  entryFrom,
  prefillLinesFromBankTransaction,
  withConversion,
  withDescription,
} from './manual-entry.ts'

const bankLine = (change: Partial<BankTransactionDetail>) =>
  ({
    transaction_type: 'credit',
    amount: '1000.00',
    currency: 'CNY',
    description: '货款',
    ledger_account_id: 'bank',
    ...change,
  }) as BankTransactionDetail

it.each<[string, Partial<BankTransactionDetail>, object, object]>([
  [
    'money in',
    {},
    { account_id: 'bank', description: '银行收款：货款', debit_amount: '1000.00', credit_amount: '' },
    { account_id: '', description: '收入或应收：货款', debit_amount: '', credit_amount: '1000.00' },
  ],
  [
    'money out in another currency',
    { transaction_type: 'debit', amount: '200', currency: 'USD', description: '' },
    { description: '费用或应付：银行付款', transaction_currency: 'USD', transaction_debit: '200', debit_amount: '' },
    { description: '银行付款：银行付款', transaction_currency: 'USD', transaction_credit: '200', credit_amount: '' },
  ],
  [
    'a currency without rates',
    { currency: 'THB' },
    { debit_amount: '', transaction_currency: '', transaction_debit: '' },
    { credit_amount: '', transaction_currency: '' },
  ],
])('begins a voucher for %s', (_, change, first, second) => {
  expect(prefillLinesFromBankTransaction(bankLine(change), 'CNY').lines).toMatchObject([first, second])
})

it('converts at the rate of the day, and takes back what another rate had made', () => {
  const [line] = blankEntry('2026-12-23').lines
  if (!line) throw new Error('an entry begins with lines')
  const dollars = { ...line, transaction_currency: 'USD', transaction_debit: '100', exchange_rate_id: 'r' }
  const rates = [{ id: 'r', rate: '0.1373' }] as ExchangeRate[]
  expect(withConversion(dollars, rates)).toMatchObject({ debit_amount: '728.33', credit_amount: '' })
  expect(withConversion({ ...dollars, debit_amount: '728.33' }, [])).toMatchObject({
    debit_amount: '',
    exchange_rate_id: '',
    transaction_debit: '100',
  })
})

it('sends back what a line says of its department, project and partner, which the form doesn’t show', () => {
  const said = { department_id: 'd', project_id: 'p', partner_id: 'c' }
  const account = { code: '1002', name: '银行存款' }
  const line = { account_id: 'a', account, debit_amount: '5', credit_amount: '', description: null, ...said }
  const entry = { entry_date: '2026-12-23', description: '货款', lines: [line] } as unknown as JournalEntry
  expect(contentOf(entryFrom(entry)).lines).toMatchObject([{ ...said, account_code: '1002' }])
})

it('keeps the chosen rate while those of the day are still on their way', () => {
  const [line] = blankEntry('2026-12-23').lines
  if (!line) throw new Error('an entry begins with lines')
  const saved = { ...line, transaction_currency: 'USD', exchange_rate_id: 'r', debit_amount: '728.33' }
  expect(changeLine(saved, { description: '货款' }, undefined)).toMatchObject({ ...saved, description: '货款' })
  const changed = changeLine(saved, { transaction_debit: '200' }, undefined)
  expect(changed).toMatchObject({ exchange_rate_id: 'r', debit_amount: '' })
  expect(withConversion(changed, [{ id: 'r', rate: '0.1373' }] as ExchangeRate[]).debit_amount).toBe('1456.66')
})

it('corrects the summary in the lines that repeat it, and only there', () => {
  const entry = blankEntry('2026-12-23')
  const texts = ['购贷', '运费', '']
  const lines = texts.map((description) => ({ ...entry.lines[0], description })) as typeof entry.lines
  const corrected = withDescription({ ...entry, description: '购贷', lines }, '购货')
  expect(corrected.lines.map(({ description }) => description)).toEqual(['购货', '运费', ''])
})

it('sends filled lines with the summary of the voucher, and keeps a foreign amount that waits for its rate', () => {
  const entry = blankEntry('2026-12-23')
  const [first, second] = entry.lines
  const lines = [
    { ...first, account_id: 'a', debit_amount: '1' },
    { ...second, transaction_currency: 'USD', transaction_credit: '5' },
    ...blankEntry('').lines,
  ] as typeof entry.lines
  const { lines: sent } = contentOf({ ...entry, description: ' 购货 ', lines })
  expect(sent).toMatchObject([
    { description: '购货', debit: '1' },
    { transaction_currency: 'USD', transaction_credit: '5' },
  ])
})
