/*
 * Checks which category a question is filed under, with `other` where no sign fits.
 */
import { expect, it } from 'vitest'
import { complianceCategoryOf } from './catalogues.ts'

// 劳动合同 fits `contract` too, so that row guards the order of signs.
it.each([
  ['试用期辞退员工要赔偿吗', 'labor'],
  ['劳动合同最长签几年', 'labor'],
  ['年终奖怎么交个税', 'tax'],
  ['营业执照丢了怎么补办', 'license'],
  ['股东没有按期出资怎么办', 'corporate'],
  ['固定资产折旧年限', 'accounting'],
  ['对方违约能不能不退定金', 'contract'],
  ['高层次人才有什么补贴', 'talent'],
  ['办公室可以养猫吗', 'other'],
])('files “%s” under %s', (question, category) => expect(complianceCategoryOf(question)).toBe(category))
