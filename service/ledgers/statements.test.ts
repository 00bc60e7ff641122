import { expect, it } from 'vitest'
import { bookkeeperOf, type Company, type Lines } from '../testing/books.ts'
import { openHouse } from '../testing/house.ts'

const house = await openHouse()

const { post } = bookkeeperOf(house)

const periodId = async (company: Company, type: string, start: string): Promise<string> =>
  (await house.request('GET /api/accounting-periods', company)).body.find(
    (period: { period_type: string; start_date: string }) => period.period_type === type && period.start_date === start,
  ).id

const ask = async (company: Company, procedure: string, period: string) =>
  (
    await house.request(`POST /api/rpc/${procedure}`, company, {
      p_workspace_id: company.workspaceId,
      p_period_id: period,
    })
  ).body

interface Line {
  line_no: number
  current_amount: string
}
/** Lines that aren't empty, by number. */
const amounts = (sheet: object): Record<number, string> =>
  Object.fromEntries(
    Object.values(sheet)
      .flat()
      .filter((line): line is Line => typeof line === 'object' && !!line?.line_no && line.current_amount !== '0.00')
      .map(({ line_no, current_amount }) => [line_no, current_amount]),
  )

it.each<[name: string, vouchers: Lines[], lines: Record<number, string>]>([
  [
    'a sale goes with its tax',
    [
      [
        ['1002', '113', ''],
        ['5001', '', '100'],
        ['2221', '', '13'],
      ],
    ],
    { 1: '113.00' },
  ],
  [
    'wages are what was paid of them',
    [
      [
        ['2211', '100', ''],
        ['2241', '', '10'],
        ['2221', '', '5'],
        ['1002', '', '85'],
      ],
    ],
    { 4: '85.00' },
  ],
  [
    'a refund lowers what customers paid',
    [
      [
        ['1002', '50', ''],
        ['1122', '', '50'],
      ],
      [
        ['1122', '20', ''],
        ['1001', '', '20'],
      ],
    ],
    { 1: '30.00' },
  ],
  [
    'tax alone is tax',
    [
      [
        ['2221', '40', ''],
        ['1002', '', '40'],
      ],
    ],
    { 5: '40.00' },
  ],
  [
    'cash stays cash',
    [
      [
        ['1001', '7', ''],
        ['1002', '', '7'],
      ],
    ],
    {},
  ],
  [
    'thirds lose no cent',
    [
      [
        ['1002', '100', ''],
        ['1122', '200', ''],
        ['5001', '', '100'],
        ['1606', '', '100'],
        ['2001', '', '100'],
      ],
    ],
    { 1: '33.33', 10: '33.34', 14: '33.33' },
  ],
])('cash flow: %s', async (_, vouchers, lines) => {
  const company = await house.owner()
  for (const voucher of vouchers) await post(company, voucher, '2026-12-02')
  const sheet = await ask(company, 'generate_cash_flow_statement', await periodId(company, 'quarter', '2026-10-01'))
  const { 7: _1, 13: _2, 19: _3, 20: _4, 22: _5, ...found } = amounts(sheet)
  expect(found).toEqual(lines)
})
