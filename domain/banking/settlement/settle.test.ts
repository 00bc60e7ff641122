/*
 * Checks how payments are spread over invoices and which customer totals follow from that. Each
 * case of the table is a short tuple that `dealingsOf` expands into full records; what `settle`
 * returns is then compared, in the order of the invoices, as "paid/owed". The last test hands
 * settled debts on to `reconcile` and so covers both steps together.
 */
import { expect, it } from 'vitest'
import { reconcile } from './customers.ts'
import { type Dealings, settle } from './settle.ts'

type Case = [
  name: string,
  invoices: [day: string, total: bigint, more?: { party?: string; reverses?: string }][],
  dealings: {
    /**
     * Names invoices by their generated ids; cash left out counts as 0n.
     */
    vouchers?: [day: string, invoices: string[], bank: bigint, cash?: bigint][]
    lines?: [day: string, amount: bigint, more?: { party?: string; voucherId?: string }][]
    confirmed?: [invoice: string, line: string, amount: bigint][]
    /**
     * Goes into the map under 禾木, the party that invoices and lines have by default.
     */
    sentBack?: bigint
  },
  /** Paid and owed, by invoice. */
  expected: string[],
]

const [jan, feb, mar] = ['2026-01-10', '2026-02-10', '2026-03-10']
const two: Case[1] = [
  [jan, 100n],
  [feb, 200n],
]

/**
 * Ids come from the place in the list: 'i0' is the first invoice, 'v0' the first voucher, 'l0' the
 * first line. `more` is spread last so that it can replace the default party, `reverses` or
 * `voucherId`.
 */
const dealingsOf = ([, invoices, { vouchers = [], lines = [], confirmed = [], sentBack = 0n }]: Case): Dealings => ({
  invoices: invoices.map(([day, total, more], place) => ({
    id: `i${place}`,
    party: '禾木',
    day,
    total,
    reverses: null,
    ...more,
  })),
  vouchers: vouchers.map(([day, invoiceIds, bank, cash = 0n], place) => ({
    id: `v${place}`,
    day,
    invoiceIds,
    bank,
    cash,
  })),
  lines: lines.map(([day, amount, more], place) => ({
    id: `l${place}`,
    party: '禾木',
    day,
    amount,
    voucherId: null,
    ...more,
  })),
  confirmed: confirmed.map(([invoiceId, lineId, amount]) => ({ invoiceId, lineId, amount })),
  sentBack: new Map([['禾木', sentBack]]),
})

// Some cases traced. A voucher of 250 pays i1's 200, and the 50 left over go to i0 by name. A line
// two days after a voucher of the same amount is taken for the same payment, one a month later for
// a second. A red invoice of 150 that names none clears i0's 100 and takes 50 off i1, leaving 150
// owed. Money paid for a returned purchase moves to the next invoice unless it has been sent back.
it.each<Case>([
  ['the oldest invoice first', two, { lines: [[mar, 150n]] }, ['100/100', '50/200']],
  ['nothing from another company', two, { lines: [[mar, 150n, { party: '青石' }]] }, ['0/100', '0/200']],
  ['nothing from nobody', [[jan, 100n, { party: '青石' }]], { lines: [[mar, 150n, { party: '' }]] }, ['0/100']],
  ['never more than is owed', two, { lines: [[mar, 500n]] }, ['100/100', '200/200']],
  [
    'what somebody has confirmed before anything else',
    two,
    { lines: [[mar, 150n]], confirmed: [['i1', 'l0', 120n]] },
    ['30/100', '120/200'],
  ],
  [
    'a confirmed line whatever its name, and no more than it holds',
    two,
    {
      lines: [[mar, 150n, { party: '支付宝' }]],
      confirmed: [
        ['i1', 'l0', 100n],
        ['i0', 'l0', 100n],
      ],
    },
    ['50/100', '100/200'],
  ],
  ['a voucher paid in cash', two, { vouchers: [[feb, ['i1'], 0n, 200n]] }, ['0/100', '200/200']],
  [
    'a matched line once, through its voucher, and the rest of it by name',
    two,
    { vouchers: [[feb, ['i1'], 250n]], lines: [[feb, 250n, { voucherId: 'v0' }]] },
    ['50/100', '200/200'],
  ],
  [
    'a line once that nobody has matched with its voucher yet',
    two,
    { vouchers: [[feb, ['i1'], 200n]], lines: [['2026-02-12', 200n]] },
    ['0/100', '200/200'],
  ],
  [
    'a line of another day beside the voucher',
    two,
    { vouchers: [[feb, ['i1'], 200n]], lines: [[mar, 200n]] },
    ['100/100', '200/200'],
  ],
  [
    'a line once that is both confirmed and booked',
    two,
    {
      vouchers: [[feb, ['i0', 'i1'], 100n]],
      lines: [[feb, 100n, { voucherId: 'v0' }]],
      confirmed: [['i0', 'l0', 100n]],
    },
    ['100/100', '0/200'],
  ],
  [
    'a line that a voucher without invoices books',
    two,
    { lines: [[feb, 100n, { voucherId: 'other' }]] },
    ['100/100', '0/200'],
  ],
  [
    'less on an invoice that a red one takes back in part',
    [...two, [mar, -150n, { reverses: 'i1' }]],
    { lines: [[mar, 120n]] },
    ['100/100', '20/50', '0/0'],
  ],
  ['less on the oldest where the red one names none', [...two, [mar, -150n]], {}, ['0/0', '0/150', '0/0']],
  [
    'the next invoice with what a returned purchase had cost',
    [
      [jan, 100n],
      [feb, -100n, { reverses: 'i0' }],
      [mar, 100n],
    ],
    { lines: [[jan, 100n]] },
    ['0/0', '0/0', '100/100'],
  ],
  [
    'but not once that has been sent back',
    [
      [jan, 100n],
      [feb, -100n, { reverses: 'i0' }],
      [mar, 100n],
    ],
    { lines: [[jan, 100n]], sentBack: 100n },
    ['0/0', '0/0', '0/100'],
  ],
  [
    'everything although the customer is also paid as a supplier',
    two,
    { lines: [[mar, 300n]], sentBack: 300n },
    ['100/100', '200/200'],
  ],
])('pays %s', (...example) => {
  const settled = settle(dealingsOf(example))
  expect(settled.map(({ paid, owed }) => `${paid}/${owed}`)).toEqual(example[3])
})

// The 15000 cents pay January's 10000 in full and 5000 of February's 20000. February alone
// therefore shows 50.00 of 200.00 received, although the payment came in March.
it('tells what is open on the invoices of some days, after the payments of all days', () => {
  const invoices: Case[1] = [
    [jan, 10000n],
    [feb, 20000n],
    [mar, -5000n, { party: '青石' }],
  ]
  // `dealingsOf` reads neither the name nor the expected texts, so both stay empty.
  const settled = settle(dealingsOf(['', invoices, { lines: [[mar, 15000n]] }, []]))
  // `reconcile` shows a name for each customer, which the invoices given to `settle` here don't
  // have.
  const named = settled.map((debt) => ({ ...debt, invoice: { ...debt.invoice, name: `${debt.invoice.party}公司` } }))
  // The rate is 25, below the 30 at which a warning starts, so `abnormal` stays empty.
  const february = reconcile(named, { startDate: '2026-02-01', endDate: '2026-02-28' }, 'output')
  const row = { customer: '禾木公司', blue: '200.00', red: '0.00', net: '200.00', received: '50.00', unpaid: '150.00' }
  expect(february).toEqual({
    customers: [{ ...row, rate: 25 }],
    summary: { total_net: '200.00', total_received: '50.00', unpaid: '150.00', rate: 25 },
    abnormal: [],
  })
  // Over the year 150.00 of 300.00 is a rate of 50, within 30 to 70, hence the warning. 青石 has
  // just a red invoice: its net is negative, so the rate is null and unpaid stops at zero.
  const all = reconcile(named, { startDate: '2026-01-01', endDate: '2026-12-31' }, 'output')
  expect(all.customers).toMatchObject([
    { customer: '禾木公司', net: '300.00', unpaid: '150.00', rate: 50 },
    { customer: '青石公司', net: '-50.00', received: '0.00', unpaid: '0.00', rate: null },
  ])
  expect(all.abnormal).toMatchObject([{ customer: '禾木公司', suggestion: expect.stringContaining('¥150.00 未收') }])
})
