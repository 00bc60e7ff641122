import { expect, it } from 'vitest'
import { amountsIn } from '../../bookkeeping/spoken/figures.ts'
import { inBookCurrency } from './spoken-currency.ts'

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
  ['支付办公费港币 100 多元', 'HKD', []],
])('hears in “%s”, with books in %s, the amounts %j', (text, currency, amounts) => {
  expect(amountsIn(inBookCurrency(text, currency))).toEqual(amounts)
})
