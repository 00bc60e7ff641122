/*
 * Writes the entries that follow the calendar instead of chance. `found` pays in the capital and
 * equips the company, `morning` runs the duty of that day of the month, if there is one, and
 * `evening` carries over the cost of sales and closes the month. Amounts are shares of the yearly
 * revenue or are read from the books at that moment, where debit balances are positive and credit
 * balances negative. What a month's end accrues is paid by the duties of the next month, with
 * `due` carrying the taxes between them.
 */
import { type Day, lastOfMonth } from '#domain/dates.ts'
import { type Cents, shareOf, sumOf } from '#domain/money.ts'
import type { Books } from './books.ts'
import { bank, type Shop } from './trade.ts'

/** Wages, taxes and the loan run over an account of their own. */
const secondBank = '1002.02'
const office = { department: '行政部' }
const sales = { department: '销售部' }
const research = { department: '设计部', project: '自有品牌研发' }

/** What comes back every month: wages, insurance, rent, taxes, fees, and the entries that close the month. */
export function keepRoutine(books: Books, shop: Shop, revenue: Cents) {
  /** A part of the year's revenue in whole tens of yuan. */
  const of = (share: string): Cents => (shareOf(revenue, share) / 1000n) * 1000n
  // With a revenue of 10,000,000 yuan the wages are 45,000, 30,000 and 10,000, so payroll is
  // 85,000, the firm's insurance 13,600, the staff's 8,925 and the staff's tax 680.
  const wages = { sales: of('0.0045'), office: of('0.0030'), research: of('0.0010') }
  const payroll = wages.sales + wages.office + wages.research
  const insurance = { firm: shareOf(payroll, '0.16'), staff: shareOf(payroll, '0.105') }
  const staffTax = shareOf(payroll, '0.008')
  /** Taxes of the months before, to be paid by the 15th. */
  let due = 0n

  // Read anew at each call, because the loan arrives only in April; its credit balance is
  // negative, hence the minus.
  const interest = (): Cents => shareOf(-books.balanceOf('2001'), '0.003')

  const found = (day: Day): void => {
    const [equipment, stock] = [of('0.015'), of('0.07')]
    const withTax = (account: string, net: Cents) =>
      [
        [account, net],
        ['2221', shareOf(net, '0.13')],
      ] as const
    // Capital has to come first: it brings in 25% of the revenue, and the four payments below take
    // about 11% from the same bank account.
    books.write(day, '收到股东投入资本', [[bank, of('0.25')]], '3001')
    books.write(day, '购入货架、电脑等办公设备', withTax('1601', equipment), bank)
    books.write(day, '支付门店装修款', [['1801', of('0.01')]], bank)
    books.write(day, '支付房屋押金', [['1221', of('0.004'), office]], bank)
    books.write(day, '购入首批库存商品', withTax('1405', stock), bank)
  }

  // Keys are the last two digits of the date, as `morning` cuts them out; a day without a key does
  // nothing.
  const duties: Record<string, (day: Day) => void> = {
    '01': (day) => {
      const rent = [
        ['5601.07', of('0.0012'), { department: '仓储部' }],
        ['5602.06', of('0.0008'), office],
      ] as const
      books.write(day, '支付本月仓库及办公室租金', rent, bank)
    },
    '05': (day) => {
      const missing = of('0.0010') - books.balanceOf('1001')
      if (missing > 0n) books.write(day, '提取备用金', [['1001', missing]], bank)
    },
    '09': (day) => {
      // Account 2211 holds wages and the firm's insurance, 98,600 in the example above. That also
      // covers the staff's insurance and tax, which are only withheld from wages, so adding them
      // would count them twice.
      const needed = due - books.balanceOf('2211') + interest() - books.balanceOf(secondBank)
      if (needed > 0n) books.write(day, '划转资金用于工资及税费', [[secondBank, needed]], bank)
    },
    '10': (day) => {
      // In the first month no wages have been accrued yet.
      if (books.balanceOf('2211') === 0n) return
      const lines = [
        ['2211', payroll],
        ['2241', -insurance.staff, office],
        ['2221', -staffTax],
      ] as const
      books.write(day, '发放上月工资', lines, secondBank)
      // Withheld tax is now owed on 2221, so the payment on the 15th has to include it.
      due += staffTax
    },
    '15': (day) => {
      const paid = [
        ['2211', -books.balanceOf('2211')],
        ['2241', -books.balanceOf('2241'), office],
      ] as const
      books.write(day, '缴纳上月社会保险费', paid, secondBank)
      books.write(day, '缴纳上月税费', [['2221', due]], secondBank)
      due = 0n
    },
    '18': (day) => {
      if (day.includes('-04-')) books.write(day, '取得银行短期流动资金贷款', [[secondBank, of('0.02')]], '2001')
    },
    '20': (day) => books.write(day, '支付水电及通讯费', [['5602.07', of('0.0003'), office]], bank),
    '21': (day) => {
      books.write(day, '支付银行手续费', [['5603.01', of('0.00005')]], bank)
      books.write(day, '支付贷款利息', [['5603.02', interest()]], secondBank)
    },
  }

  const closeMonth = (day: Day): void => {
    const earned = [
      ['5601.01', wages.sales, sales],
      ['5602.01', wages.office, office],
      ['4301', wages.research, research],
    ] as const
    books.write(day, '计提本月工资', earned, '2211')
    books.write(day, '计提本月单位社会保险费', [['5602.02', insurance.firm, office]], '2211')
    books.write(day, '计提固定资产折旧', [['5602.08', of('0.0003')]], '1602')
    books.write(day, '摊销门店装修费', [['5602.08', of('0.0002'), { project: '苏州门店开业' }]], '1801')
    // Empties 4301 again, and does so before income tax is worked out, so that research lowers the
    // profit.
    books.write(day, '结转自有品牌研发支出', [['5602.11', wages.research, research]], '4301', 'transfer')
    // Input tax that is left over waits for the next month.
    const turnoverTax = -books.balanceOf('2221') - due
    // If 2221 owes 50,000 and `due` is 0, the surcharges are 3,500 and 2,500, and `due` becomes
    // 56,000, which is again what 2221 owes. Left out of `due`, the surcharges would pass for
    // turnover tax a month later.
    if (turnoverTax > 0n) {
      const surcharges = [
        ['5403.01', shareOf(turnoverTax, '0.07')],
        ['5403.02', shareOf(turnoverTax, '0.05')],
      ] as const
      books.write(day, '计提城建税及教育费附加', surcharges, '2221')
      due += turnoverTax + sumOf(surcharges.map(([, amount]) => amount))
    }
    if (/-(03|06|09|12)-/.test(day)) accrueIncomeTax(day)
    if (day.endsWith('12-31')) closeYear(day)
  }

  /** Small firms with little profit pay five per cent, on what the year has brought so far. */
  const accrueIncomeTax = (day: Day): void => {
    const accrued = books.balanceOf('5801')
    // Adding back what is accrued gives the profit before tax. If that is 300,000 by June and
    // 5,000 was accrued in March, 15,000 less 5,000 leaves 10,000. After a loss nothing is booked
    // or taken back.
    const tax = shareOf(books.profit() + accrued, '0.05') - accrued
    if (tax <= 0n) return
    due += tax
    books.write(day, '计提本季度企业所得税', [['5801', tax]], '2221')
  }

  const closeYear = (day: Day): void => {
    // Each result account gets the opposite of its balance and so ends at zero; the total lands on
    // 3103, whose balance may be read only after this entry is written.
    const results = books.resultAccounts().map(([code, balance]) => [code, -balance] as const)
    books.write(day, '结转本年损益', results, '3103', 'closing')
    books.write(day, '结转本年利润', [['3103', -books.balanceOf('3103')]], '3104', 'closing')
  }

  return {
    found,
    morning: (day: Day) => duties[day.slice(8)]?.(day),
    evening: (day: Day) => {
      // Matches the 10th, the 20th and the last day, so in a month of 31 days the 30th is passed
      // over.
      if (/-[12]0$/.test(day) || day === lastOfMonth(day)) {
        books.write(day, '结转本旬销售成本', [['5401', shop.carryOverCost()]], '1405', 'transfer')
      }
      // Comes after the cost of sales, without which the profit taxed and closed here would be too
      // high.
      if (day === lastOfMonth(day)) closeMonth(day)
    },
  }
}
