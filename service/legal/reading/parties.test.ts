/*
 * Checks which names partiesIn gives to either side, from headings with letters, roles or both,
 * down to blanks that name nobody.
 */
import { expect, it } from 'vitest'
import { partiesIn } from './parties.ts'

// A letter in brackets outweighs order; without one, the first named is 甲方. A lone 卖方 still comes
// second, since its pair begins with 买方.
it.each<[string, string | undefined, string | undefined]>([
  ['甲方（买方）：杭州禾木\n乙方（卖方）：南通绵语', '杭州禾木', '南通绵语'],
  ['出租方（以下简称“甲方”）：嘉兴城北\n承租方（以下简称“乙方”）：杭州禾木', '嘉兴城北', '杭州禾木'],
  ['出租方（以下简称“乙方”）：嘉兴城北\n承租方（以下简称“甲方”）：杭州禾木', '杭州禾木', '嘉兴城北'],
  ['甲方（被许可方）：杭州禾木\n乙方（许可方）：北京暖屋', '杭州禾木', '北京暖屋'],
  ['供方：杭州禾木\n需方：深圳万邻', '杭州禾木', '深圳万邻'],
  ['需方：深圳万邻\n供方：杭州禾木', '深圳万邻', '杭州禾木'],
  ['被特许人：杭州禾木\n特许人：北京暖屋', '杭州禾木', '北京暖屋'],
  [
    '甲    方：张三，身份证号：330106199001011234\n乙    方：恒韧厂（普通合伙）（以下简称乙方）',
    '张三',
    '恒韧厂（普通合伙）',
  ],
  ['卖方：厦门浪屿（以下简称“卖方”）', undefined, '厦门浪屿'],
  ['甲方：________\n乙方（盖章）：      日期：', undefined, undefined],
  ['甲方（盖章）：      乙方（盖章）：', undefined, undefined],
])('finds in “%s” %s as 甲方 and %s as 乙方', (text, first, second) => {
  const { party_a: one, party_b: other } = partiesIn(text)
  expect([one?.name, other?.name]).toEqual([first, second])
})
