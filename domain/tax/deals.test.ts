/*
 * Tests how invoices and vouchers are put together into deals, and what such deals add to the
 * books. Short tuples become full papers through `paperOf`, `matched` runs them through `dealsOf`,
 * and `namesOf` turns the result into sorted strings that are easy to compare. The later tests use
 * the same helpers for the monthly amounts of `beyondBooks` and for invoices of old books.
 */
import { expect, it } from 'vitest'
import { lastOfMonth } from '../dates.ts'
import { toCents, toDecimal } from '../money.ts'
import { beyondBooks, type DealInvoice, type DealVoucher, dealsOf, withOldInvoices } from './deals.ts'

/**
 * The day is month and day only, as `paperOf` puts 2026 before it. `net` is in whole units, not
 * cents.
 */
type Paper = [name: string, day: string, net: number, partner?: string, more?: Partial<DealInvoice & DealVoucher>]

/**
 * Tax is a tenth of the net amount: 100 gives 100.00 net, 10.00 tax and 110.00 with tax. `more`
 * comes last and overrides single fields without working out the others anew, so `tax: 0n` leaves
 * `amount` at 110.00.
 */
const paperOf = ([id, day, net, partner, more]: Paper) => ({
  id,
  day: `2026-${day}`,
  partnerId: partner ?? null,
  net: toCents(String(net)),
  tax: toCents(String(net / 10)),
  amount: toCents((net * 1.1).toFixed(2)),
  shares: null,
  unbookedOn: null,
  unbookedAt: null,
  postedAt: 0,
  reversesId: null,
  ...more,
})

/**
 * A share includes tax, so an invoice of 100 net needs a share of 110.
 */
const of = (partnerId: string, amount: number) => ({ partnerId, amount: toCents(String(amount)) })

/**
 * Links are pairs of invoice and voucher ids; without them, only amounts, partners and days
 * decide.
 */
const matched = (invoices: Paper[], vouchers: Paper[], links: [string, string][] = []) =>
  dealsOf({
    invoices: invoices.map(paperOf),
    vouchers: vouchers.map(paperOf),
    links: links.map(([invoiceId, voucherId]) => ({ invoiceId, voucherId })),
  })

/** "i1+v1", and "?i1" or "?v1" for what is there as a guess. */
const namesOf = (deals: ReturnType<typeof matched>) =>
  deals
    .map(({ invoices, vouchers, guessed, perhaps }) =>
      [
        ...invoices.map((invoice) => (guessed.includes(invoice) ? `?${invoice.id}` : invoice.id)),
        ...vouchers.map((voucher) => (perhaps.includes(voucher) ? `?${voucher.id}` : voucher.id)),
      ]
        .sort()
        .join('+'),
    )
    .sort()

// Each case has its title, the arguments of `matched` and the expected names. "?" sorts before
// letters, so guesses come first in a name. In the case of several partners, a's share of 110 is
// a1, and b's 55 is b1 and b2 together (33 + 22). c's 22 fits no invoice, but the voucher's 187
// leaves 22 beyond those 165, so c1 with its 11 goes in as a guess. d1 stays alone because the
// voucher doesn't name d.
it.each<[string, Parameters<typeof matched>, deals: string[]]>([
  ['by their link, whatever they say', [[['i', '01-05', 100, 'a']], [['v', '06-05', 70, 'b']], [['i', 'v']]], ['i+v']],
  [
    'by amount and partner, the nearest first',
    [
      [['i', '03-05', 100, 'a']],
      [
        ['v1', '01-05', 100, 'a'],
        ['v2', '03-09', 100, 'a'],
        ['v3', '03-05', 100, 'b'],
      ],
    ],
    ['i+v2', 'v1', 'v3'],
  ],
  [
    'where one voucher stands for all invoices of a month',
    [
      [
        ['i1', '03-05', 100, 'a'],
        ['i2', '03-07', 30, 'a'],
        ['i3', '04-01', 30, 'a'],
      ],
      [
        ['v', '03-31', 130, 'a'],
        ['of nobody', '05-06', 100],
      ],
    ],
    ['i1+i2+v', 'i3', 'of nobody'],
  ],
  [
    'where one invoice stands for all that was booked in a month',
    [
      [['i', '03-31', 100, 'a']],
      [
        ['v1', '03-05', 60, 'a'],
        ['v2', '03-12', 40, 'a'],
        ['v3', '04-12', 40, 'a'],
      ],
    ],
    ['i+v1+v2', 'v3'],
  ],
  [
    'where one voucher names several partners, of each its own invoice or month',
    [
      [
        ['a1', '03-05', 100, 'a'],
        ['b1', '03-07', 30, 'b'],
        ['b2', '03-08', 20, 'b'],
        ['c1', '03-09', 10, 'c'],
        ['d1', '03-10', 10, 'd'],
      ],
      [['v', '03-31', 170, undefined, { shares: [of('a', 110), of('b', 55), of('c', 22)] }]],
    ],
    ['?c1+a1+b1+b2+v', 'd1'],
  ],
  ['where books leave the tax out', [[['i', '03-05', 100, 'a']], [['v', '03-06', 100, 'a', { tax: 0n }]]], ['i+v']],
  [
    'as a guess in what a linked voucher tells of beyond its invoices',
    [
      [
        ['i1', '03-05', 100, 'a'],
        ['i2', '03-06', 60, 'a'],
        ['i3', '03-07', 10, 'b'],
        ['i4', '03-08', 10, 'b'],
      ],
      [
        ['v1', '03-31', 160, 'a'],
        ['v2', '03-31', 20],
      ],
      [
        ['i1', 'v1'],
        ['i3', 'v2'],
      ],
    ],
    ['?i2+i1+v1', '?i4+i3+v2'],
  ],
  ['as a guess where nobody is named', [[['i', '03-05', 100, 'a']], [['v', '05-06', 100]]], ['?i+v']],
  ['as a guess where a partner’s amounts differ', [[['i', '03-05', 100, 'a']], [['v', '05-06', 80, 'a']]], ['?i+v']],
  [
    'as a guess in a month’s nameless voucher, as long as there is room',
    [
      [
        ['i1', '03-05', 100, 'a'],
        ['i2', '03-05', 60, 'b'],
        ['i3', '02-05', 10, 'b'],
      ],
      [['v', '03-31', 150]],
    ],
    ['?i1+v', 'i2', 'i3'],
  ],
  [
    'as a guess in a nameless voucher that misses a cent',
    [
      [
        ['i1', '03-05', 100, 'a'],
        ['i2', '03-05', 80, 'b'],
      ],
      [
        ['v1', '03-31', 99.9],
        ['v2', '03-05', 60],
      ],
    ],
    ['?i1+v1', 'i2', 'v2'],
  ],
  [
    'not where somebody has said that it isn’t booked yet',
    [
      [['i', '03-05', 100, 'a', { unbookedOn: '2026-03-31' }]],
      [
        ['v1', '03-05', 100, 'a'],
        ['v2', '04-05', 100, 'a'],
      ],
    ],
    ['i+v2', 'v1'],
  ],
  [
    'as a guess where a partner’s vouchers are less than the invoice together',
    [
      [['i', '03-05', 100, 'a']],
      [
        ['v1', '03-05', 60, 'a'],
        ['v2', '03-20', 30, 'a'],
        ['v3', '03-20', 30, 'b'],
      ],
    ],
    ['?i+?v2+v1', 'v3'],
  ],
  [
    'as a guess where a linked voucher lacks what a later one books',
    [
      [
        ['i1', '03-05', 100, 'a', { unbookedOn: '2026-03-31' }],
        ['i2', '04-05', 20, 'a'],
      ],
      [
        ['v1', '03-05', 60, 'a'],
        ['v2', '03-20', 40, 'a'],
        ['v3', '04-20', 40, 'a'],
        ['v4', '04-06', 20, 'a'],
      ],
      [['i1', 'v1']],
    ],
    ['?v3+i1+v1', 'i2+v4', 'v2'],
  ],
  [
    'not where a linked voucher lacks next to nothing, or only the tax',
    [
      [
        ['i1', '03-05', 100, 'a'],
        ['i2', '03-05', 100, 'b'],
      ],
      [
        ['v1', '03-05', 99, 'a'],
        ['v2', '03-20', 40, 'a'],
        ['v3', '03-05', 100, 'b', { tax: 0n }],
        ['v4', '03-20', 40, 'b'],
      ],
      [
        ['i1', 'v1'],
        ['i2', 'v3'],
      ],
    ],
    ['i1+v1', 'i2+v3', 'v2', 'v4'],
  ],
  [
    'also where it was posted after somebody had said that it isn’t booked',
    [
      [['i', '03-05', 100, 'a', { unbookedOn: '2026-03-31', unbookedAt: 5 }]],
      [['v', '03-05', 100, 'a', { postedAt: 6 }]],
    ],
    ['i+v'],
  ],
  [
    'not with the opposite sign, nor after a year',
    [[['i', '01-05', -100, 'a']], [['v', '01-06', 100, 'a']]],
    ['i', 'v'],
  ],
  [
    'with the voucher that books a sale anew',
    [
      [['i', '03-05', 100, 'a']],
      [
        ['v1', '03-05', 100, 'a'],
        ['r1', '04-01', -100, 'a', { reversesId: 'v1' }],
        ['v2', '04-02', 100, 'a'],
      ],
      [['i', 'v1']],
    ],
    ['i+r1+v1+v2'],
  ],
  [
    'a red invoice with what takes the sale back',
    [
      [
        ['i', '03-05', 100, 'a'],
        ['red', '04-05', -100, 'a'],
      ],
      [
        ['v', '03-05', 100, 'a'],
        ['r', '05-01', -100, 'a', { reversesId: 'v' }],
      ],
      [['i', 'v']],
    ],
    ['i+v', 'r+red'],
  ],
])('puts invoices and vouchers together %s', (_, papers, deals) => {
  // The order of deals doesn't matter, since `namesOf` sorts them as well.
  expect(namesOf(matched(...papers))).toEqual(deals)
})

it('adds a deal to the books once, in the month of whichever paper comes first', () => {
  // Gives the net amount for each month from January to April. `beyondBooks` takes the state at
  // the end of a month less the state before it, so the four numbers add up to what the books
  // still lack at the end of April.
  const added = (deals: ReturnType<typeof matched>) =>
    ['01', '02', '03', '04'].map((month) => {
      const start = `2026-${month}-01`
      return deals.map((deal) => toDecimal(beyondBooks(deal, { start, end: lastOfMonth(start) }).net)).join()
    })
  // Links every voucher to the invoice, so that these cases test the amounts and not the matching.
  const deal = (invoice: Paper, ...vouchers: Paper[]) =>
    matched(
      [invoice],
      vouchers,
      vouchers.map(([id]) => [invoice[0], id]),
    )
  // Without a voucher the invoice counts in its own month, and later months add nothing.
  expect(added(deal(['i', '01-05', 100]))).toEqual(['100.00', '0.00', '0.00', '0.00'])
  // January counts the invoice; in March the books have the 100 themselves, so it is taken off
  // again.
  expect(added(deal(['i', '01-05', 100], ['v', '03-05', 100]))).toEqual(['100.00', '0.00', '-100.00', '0.00'])
  // The voucher came first, so the books already say all of it.
  expect(added(deal(['i', '03-05', 100], ['v', '01-05', 100]))).toEqual(['0.00', '0.00', '0.00', '0.00'])
  // A voucher that books the tax as income, which the invoice tells.
  const untaxed = { tax: 0n }
  // The voucher books 110 as income and no tax, while the invoice tells of 100 and 10. The 10 too
  // much comes off in the voucher's month.
  expect(added(deal(['i', '02-05', 100], ['v', '02-06', 110, 'a', untaxed]))).toEqual([
    '0.00',
    '-10.00',
    '0.00',
    '0.00',
  ])
  // The same with a red invoice: February adds -100. In March the books say -110, which is 10 too
  // low, so the state goes from -100 to 10, a change of 110.
  expect(added(deal(['i', '02-05', -100], ['v', '03-06', -110, 'a', untaxed]))).toEqual([
    '0.00',
    '-100.00',
    '110.00',
    '0.00',
  ])
  // An invoice for two months that are earned one after the other, and one whose voucher lacks a part.
  expect(added(deal(['i', '01-05', 100], ['v1', '01-31', 50], ['v2', '02-28', 50]))).toEqual([
    '50.00',
    '-50.00',
    '0.00',
    '0.00',
  ])
  // The voucher books 60 of 100, and the missing 40 stays, since the larger of the two amounts
  // counts.
  expect(added(deal(['i', '02-05', 100], ['v', '02-05', 60]))).toEqual(['0.00', '40.00', '0.00', '0.00'])
  // Size is compared without the sign, so a return behaves like a sale.
  expect(added(deal(['i', '02-05', -100], ['v', '03-05', -100]))).toEqual(['0.00', '-100.00', '100.00', '0.00'])
})

it('asks about invoices of old books that were booked here by the end of the next month', () => {
  // Vouchers without invoices, each a deal of its own, as `withOldInvoices` needs them to be open.
  const vouchers = matched(
    [],
    [
      ['v1', '04-30', 100, 'a'],
      ['v2', '06-05', 50, 'a'],
    ],
  )
  // i1 is 60 days before v1, within the 61 of `longestDelay`; i2 is 95 days before v2. The amounts
  // and the partner agree in both pairs, so only the delay sets them apart.
  const old = [paperOf(['i1', '03-01', 100, 'a']), paperOf(['i2', '03-02', 50, 'a'])]
  // Even a full match is marked as a guess, and an old invoice that finds no voucher isn't among
  // the deals.
  expect(namesOf(withOldInvoices(vouchers, old))).toEqual(['?i1+v1', 'v2'])
})
