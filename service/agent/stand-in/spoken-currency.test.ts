/*
 * Runs sentences through `withPartedFigures` and `inBookCurrency` and compares the amounts that
 * are then heard in them.
 */
import { expect, it } from 'vitest'
import { amountsIn } from '../../bookkeeping/spoken/figures.ts'
import { inBookCurrency, withPartedFigures } from './spoken-currency.ts'

// A bare "$" belongs to the books if they are kept in HKD or USD. "US$300" isn't heard in HKD
// books, as the letters before the sign rule it out.
it.each([
  ['支付办公费 ¥300', 'CNY', ['300']],
  ['支付办公费人民币3万5千元', 'CNY', ['35000']],
  ['支付办公费 $300', 'CNY', []],
  ['支付办公费 HK$1,300.50', 'HKD', ['1300.50']],
  ['支付办公费300元港币', 'HKD', ['300']],
  ['支付办公费 $300', 'HKD', ['300']],
  ['支付办公费 US$300', 'HKD', []],
  ['支付办公费 ¥300', 'HKD', []],
  ['支付办公费 500 美元', 'USD', ['500']],
  ['支付办公费 300 元', 'MOP', ['300']],
  ['支付办公费 HK$3000，1张', 'HKD', ['3000']],
  ['支付打车费 30，100 块停车费', 'CNY', ['100']],
  ['支付办公费 ￥12,345,678.90,2张', 'CNY', ['12345678.90']],
  ['支付办公费港币 100 多元', 'HKD', []],
])('hears in “%s”, with books in %s, the amounts %j', (text, currency, amounts) => {
  // Commas are sorted out first, or "3000，1张" could be read as one figure.
  expect(amountsIn(inBookCurrency(withPartedFigures(text), currency))).toEqual(amounts)
})
