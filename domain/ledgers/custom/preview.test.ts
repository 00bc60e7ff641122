import { expect, it } from 'vitest'
import type { Books } from '../books.ts'
import { CustomLedgerDefinition } from './definition.ts'
import { previewOf } from './preview.ts'

const account = (code: string, name: string, type: 'asset' | 'profit_loss', direction: 'debit' | 'credit') => ({
  id: code,
  code,
  name,
  type,
  direction,
})
const moved = (accountId: string, day: string, debit: bigint, credit: bigint) => ({
  accountId,
  day,
  debit,
  credit,
  transferred: 0n,
  lines: 1,
})
const books: Books = {
  openingDay: '2026-08-31',
  accounts: [
    account('1002', '银行存款', 'asset', 'debit'),
    account('1002.01', '基本户', 'asset', 'debit'),
    account('5001', '主营业务收入', 'profit_loss', 'credit'),
  ],
  movements: [moved('1002.01', '2026-09-02', 120_00n, 0n), moved('5001', '2026-09-02', 0n, 120_00n)],
}

const show = (change: object, days = { from: '2026-01-01', to: '2026-12-31' }, of = books) => {
  const component = { id: 'component_1', type: 'metric', metricIds: [] }
  const view = CustomLedgerDefinition.parse({
    metrics: [{ id: 'revenue' }],
    components: [component],
    dataScope: { dateRange: days },
    ...change,
  })
  const range = { start: days.from, end: days.to }
  return previewOf(view, { books: of, range, today: '2026-12-23', currency: 'CNY' })
}

it.each([
  ['an unknown metric', { metrics: [{ id: 'constructor' }] }, 'METRIC_UNKNOWN'],
  ['a ratio of an amount', { metrics: [{ id: 'revenue', aggregation: 'ratio' }] }, 'AGGREGATION_UNSUPPORTED'],
  ['figures without the ledger', { dataSource: ['bank_journal'] }, 'LEDGER_MISSING'],
])('tells %s as a gap, not as zero', (_, change, code) => {
  const { metrics, gaps } = show(change)
  expect(metrics).toEqual([expect.objectContaining({ value: null })])
  expect(gaps).toEqual([expect.objectContaining({ code, message: expect.stringMatching(/[一-鿿]/) })])
})

it('tells days before the books begin, and a ratio of nothing, as gaps', () => {
  expect(show({}, { from: '2026-01-01', to: '2026-08-31' }).gaps).toMatchObject([{ code: 'BEFORE_BOOKS' }])
  const october = { from: '2026-10-01', to: '2026-10-31' }
  expect(show({ metrics: [{ id: 'debit_to_credit' }] }, october).gaps).toMatchObject([
    { code: 'METRIC_NOT_COMPUTABLE' },
  ])
})

it('takes an average over the months that the books cover so far', () => {
  const { metrics } = show({ metrics: [{ id: 'revenue', aggregation: 'average' }] })
  expect(metrics).toMatchObject([{ label: '营业收入（月均）', formattedValue: '¥30.00' }])
})

it('names components that show a missing metric, and sources that can not be read yet', () => {
  const components = [{ id: 'cash', type: 'metric', metricIds: ['revenue', 'gone'] }]
  const { gaps, sourceCoverage } = show({ components, dataSource: ['general_ledger', 'invoices'] })
  expect(gaps).toMatchObject([{ code: 'SOURCE_UNSUPPORTED' }, { code: 'METRIC_MISSING', component: 'cash' }])
  expect(sourceCoverage).toMatchObject([{ matchedRows: 2 }, { label: '发票', supported: false }])
})

it('lists the accounts behind the metrics that a table names, with their full names', () => {
  const metrics = [{ id: 'revenue' }, { id: 'cash_balance' }]
  const table = (metricIds: string[]) => [{ id: 'component_1', type: 'table', metricIds }]
  const namesIn = (change: object) => show(change).rows.map(({ account_name }) => account_name)
  expect(namesIn({ metrics })).toEqual(['银行存款-基本户', '主营业务收入'])
  expect(namesIn({ metrics, components: table(['revenue']) })).toEqual(['主营业务收入'])
})

it('lists no more than 200 accounts, and says so', () => {
  const codes = Array.from({ length: 201 }, (_, place) => `1002.${place + 100}`)
  const many: Books = {
    accounts: codes.map((code) => account(code, code, 'asset', 'debit')),
    movements: codes.map((code) => moved(code, '2026-09-02', 1n, 0n)),
  }
  const { rows, gaps } = show({ metrics: [{ id: 'cash_balance' }] }, undefined, many)
  expect(rows).toHaveLength(200)
  expect(gaps).toMatchObject([{ code: 'ROWS_LIMITED' }])
})
