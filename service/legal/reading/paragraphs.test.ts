/*
 * Breaks a sample contract at a given width, joins it again through textOf and expects the very
 * same text.
 */
import { expect, it } from 'vitest'
import { textOf, widthOf } from './paragraphs.ts'

const contract = `叉车租赁合同
出租方（甲方）：杭州宏力工程机械租赁有限公司
承租方（乙方）：杭州禾木家居贸易有限公司
第一条  甲方将叉车贰台出租给乙方使用。
第二条  租赁期限：自2026年3月1日起至2026年8月31日止，共6个月。
第三条  租金每台每月2,600元，两台合计每月5,200元，租金总额31,200元（大写：叁万壹仟贰佰元整）。乙方于2026年3月5日前支付15,600元，于2026年6月5日前支付15,600元。
第四条  乙方逾期付款的，除继续支付租金以外，每逾期一个月还应当按照欠付的租金支付相当于1.5%的违约金。
第五条  合同纠纷由甲方所在地法院管辖。`

/** As a page prints it: no figure is broken, no line begins with a comma or ends with an open bracket. */
function printed(line: string, width: number): string[] {
  const lines = ['']
  for (const word of line.match(/（?[\d.,%]+|（?./g) ?? []) {
    const last = lines.at(-1) ?? ''
    // A closing sign stays even where it overflows. A figure such as 31,200, which counts as 3
    // wide, moves whole and may leave its line short.
    if (widthOf(last + word) > width && !/^[，。；：、）]/.test(word)) lines.push(word)
    else lines[lines.length - 1] = last + word
  }
  return lines
}

it.each([28, 30, 32, 34, 36, 38, 40, 42, 44])('joins what a page of %i signs has broken', (width) => {
  const page = contract.split('\n').flatMap((line) => printed(line, width))
  expect(textOf([page.join('\n')])).toBe(contract)
})

// The third clause is wider than 64, so fullWidthOf takes no line for broken.
it('leaves the paragraphs of a word processor as they are', () => {
  expect(textOf([contract])).toBe(contract)
})
