/*
 * Simulates daily trade by drawing one kind of business at a time and writing its voucher. Sales
 * and purchases leave open items in two lists, which collecting and paying later settle whole. A
 * kind that can't be done hands over to another: paying to collecting or selling, collecting to
 * selling, selling to buying, which can always be done, so the chain ends. The cost of sold goods
 * gathers in `soldCost` until `carryOverCost` hands it to the routine for booking.
 */
import type { Chance } from '#domain/chance.ts'
import type { Day } from '#domain/dates.ts'
import { type Cents, shareOf } from '#domain/money.ts'
import type { Books, Tags } from './books.ts'
import { customers, errands, goods, suppliers } from './names.ts'

const vat = '0.13'
/** How often each kind of business comes up; what can't be done at the moment becomes a sale. */
const business = [
  ['sell', 36],
  ['collect', 32],
  ['buy', 13],
  ['pay', 11],
  ['spend', 8],
] as const
/**
 * Repeats each kind as often as its weight says, 100 entries in all, so a plain pick follows the
 * weights and the share of `sell` is 0.36.
 */
const mixed = business.flatMap(([kind, times]) => Array<typeof kind>(times).fill(kind))
const shareOfKind = (wanted: string) => mixed.filter((kind) => kind === wanted).length / mixed.length

/** What comes in and what is paid from day to day. */
export const bank = '1002.01'
const customerAccount = '1122.01'
const platformAccount = '1122.02'

/** The big sales of November are the web shop's. */
const sellerOn = (day: Day): Tags =>
  day.includes('-11-') ? { department: '电商部', project: '双十一大促' } : { department: '销售部' }

interface Open {
  partner: string
  amount: Cents
}

/**
 * Rounding is needed because 1.15 * 100 gives 114.99999999999999, and `BigInt` throws on a
 * fraction.
 */
export const yuan = (amount: number): Cents => BigInt(Math.round(amount * 100))

/** The day's business: sells, buys, collects and pays, never with money or goods that aren't there. */
export function openShop(books: Books, chance: Chance, plan: { revenue: number; deals: number }) {
  // A revenue of 9,000,000 yuan over 1,000 deals means 360 sales of 25,000 each before tax, and 80
  // errands of 7,875.
  const saleSize = plan.revenue / (plan.deals * shareOfKind('sell'))
  const errandSize = (plan.revenue * 0.07) / (plan.deals * shareOfKind('spend'))
  const reserve = yuan(plan.revenue * 0.03)
  const receivables: Open[] = []
  const payables: Open[] = []
  /** Cost of goods that have left the stock but are carried over only at the end of the month. */
  let soldCost = 0n
  // Cost of goods sold since the last purchase, which sets the size of the next one.
  let toReplace = 0n

  // Removes a random item without shifting the rest: from A, B, C position 0 yields A and leaves
  // C, B. If the last item itself was drawn, its place is empty after the `pop` and `last` is the
  // answer; an empty list gives undefined.
  const takeOne = (open: Open[]): Open | undefined => {
    const position = Math.floor(chance.between(0, open.length))
    const last = open.pop()
    const taken = open[position]
    if (!last || !taken) return last
    open[position] = last
    return taken
  }

  const sell = (day: Day) => {
    const { name, unit, price, account } = chance.pick(goods)
    const pieces = Math.max(1, Math.round((saleSize * chance.between(0.3, 1.7)) / price))
    const net = yuan(price * pieces)
    const cost = shareOf(net, chance.between(0.66, 0.72).toFixed(3))
    // The balance of 1405 still contains goods sold but not carried over. With 100,000 on it and
    // 80,000 of `soldCost`, a sale costing 30,000 becomes a purchase. Nothing has been changed up
    // to here, so leaving is harmless.
    if (cost > books.balanceOf('1405') - soldCost) return buy(day)
    const tax = shareOf(net, vat)
    const partner = chance.pick(customers)
    soldCost += cost
    toReplace += cost
    receivables.push({ partner, amount: net + tax })
    const lines = [
      [customerAccount, net + tax, { partner }],
      [account, -net, sellerOn(day)],
    ] as const
    // The rest falls to 2221: 11,300 from the customer less 10,000 of sales leaves 1,300 of tax.
    books.write(day, `向${partner}销售${name}${pieces}${unit}`, lines, '2221')
  }

  const buy = (day: Day) => {
    // After a purchase with no sale since, the share is 0n, which is falsy, and an average sale
    // sets the size instead.
    const net = shareOf(toReplace, chance.between(0.95, 1.2).toFixed(3)) || yuan(saleSize)
    const tax = shareOf(net, vat)
    const partner = chance.pick(suppliers)
    toReplace = 0n
    payables.push({ partner, amount: net + tax })
    const lines = [
      ['1405', net],
      ['2221', tax],
    ] as const
    books.write(day, `向${partner}采购日用商品`, lines, ['2202', { partner }])
  }

  const collect = (day: Day) => {
    const open = takeOne(receivables)
    if (!open) return sell(day)
    const { partner, amount } = open
    books.write(day, `收到${partner}货款`, [[bank, amount]], [customerAccount, { partner }])
  }

  // Touches no open item, since the customer's invoice is settled already; the money stands on the
  // platform account instead.
  const collectTwice = (day: Day) => {
    const partner = '嘉兴知屋电商'
    books.write(day, `收到${partner}重复支付的货款`, [[bank, yuan(saleSize)]], [platformAccount, { partner }])
  }

  const pay = (day: Day) => {
    const open = takeOne(payables)
    if (!open) return sell(day)
    if (books.balanceOf(bank) - open.amount < reserve) {
      // `takeOne` has removed the debt already; without putting it back it would stay on 2202 and
      // never be paid.
      payables.push(open)
      return collect(day)
    }
    const { partner, amount } = open
    books.write(day, `支付${partner}货款`, [['2202', amount, { partner }]], bank)
  }

  const spend = (day: Day) => {
    const { text, account, tags } = chance.pick(errands)
    const amount = yuan(errandSize * chance.between(0.2, 1.8))
    // Small sums come from the till, but only if something is left in it afterwards.
    const fromTill = amount < yuan(500) && books.balanceOf('1001') > amount
    books.write(day, text, [[account, amount, tags]], fromTill ? '1001' : bank)
  }

  const ways = { sell, buy, collect, pay, spend }
  return {
    doBusiness: (day: Day) => ways[chance.pick(mixed)](day),
    collectTwice,
    // Hands over the cost once and starts again at zero, so the caller must book it against 1405
    // at once, or `sell` would count goods that are gone as stock.
    carryOverCost: (): Cents => {
      const cost = soldCost
      soldCost = 0n
      return cost
    },
  }
}

export type Shop = ReturnType<typeof openShop>
