/*
 * Checks what a text calls a single company, if anything. Places, brackets, blanks and foreign
 * legal forms must not stand in the way of a short name, while words that only tell the trade,
 * such as 快递 or 电信, must give an empty list.
 */
import { expect, it } from 'vitest'
import { shortNamesOf } from './short-name.ts'

it.each([
  ['支付星河贸易货款', '上海星河贸易有限公司', '星河'],
  ['付星 河 3 月货款', '上海浦东新区星河贸易有限公司', '星河'],
  ['付捷丰尾款', '义乌捷丰日用品厂', '捷丰'],
  ['禾木家居退款', '禾木（杭州）家居有限公司', '禾木'],
  ['京东采购办公用品', '北京京东世纪贸易有限公司', '京东'],
  ['支付恒通运费', '恒通信息技术有限公司', '恒通'],
  ['付星河貨款', '香港星河貿易有限公司', '星河'],
  ['支付平安财产保险费', '中国平安财产保险股份有限公司', '平安'],
  ['Paid blue harbour for freight', 'Blue Harbour Co., Ltd.', 'Blue Harbour'],
  ['支付快递费', '上海快递服务有限公司', undefined],
  ['支付电信费', '中国电信股份有限公司上海分公司', undefined],
  ['缴纳工商年检费，收人民币货款', '中国工商银行股份有限公司', undefined],
  ['收人民币货款', '中国人民财产保险股份有限公司', undefined],
  ['支付水电费', '支付宝（中国）网络技术有限公司', undefined],
  ['上海出差', '上海贸易有限公司', undefined],
  ['每日盘点', '每日优鲜电子商务有限公司', undefined],
  ['Office services', 'Services Ltd', undefined],
  ['沐禾的租金', '沐禾小院', '沐禾'],
  ['付清尾款', '待清算款项', undefined],
  ['支付短信费', '短信服务费', undefined],
])('in %s calls %s: %s', (text, company, name) => {
  expect(shortNamesOf([company], text)).toEqual(name ? [name] : [])
})
