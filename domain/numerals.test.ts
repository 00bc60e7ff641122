/*
 * Checks `inFigures` from both sides: phrases that must become figures, and look-alikes such as
 * dates, counts and vague amounts that must come back unchanged.
 */
import { expect, it } from 'vitest'
import { inFigures } from './numerals.ts'

it.each([
  ['房租 3.5 万元', '房租 35000元'],
  ['3万5千元，3 万 5 千元，3万5', '35000元，35000元，35000'],
  ['五百元、一千二百、两万零三十、三百二', '500元、1200、20030、320'],
  ['1万2000元，十五元，两元，一亿五千万', '12000元，15元，2元，150000000'],
  ['叁仟伍佰圆整', '3500圆整'],
  ['五百元五角，15元5角2分，20元5分', '500.50元，15.52元，20.05元'],
  ['二百六十五块八，15块5 一张，20块2张', '265.80元，15.50元 一张，20块2张'],
  ['房租三万一张发票', '房租30000一张发票'],
  ['改成八十八', '改成88'],
])('writes “%s” as “%s”', (text, figures) => {
  expect(inFigures(text)).toBe(figures)
})

it.each([
  '重 5千克，宽 3千米，功率 2百瓦',
  '一百多元，几百元，上千元，千万元',
  '二〇二六年十二月二十，百分之二十，第三百张',
  '二十人，十二张发票，万一，五百三千',
  '1.2345678万元',
])('leaves “%s” as it is', (text) => {
  expect(inFigures(text)).toBe(text)
})

// The signs form one match, far beyond the 40 that `worthOf` accepts, so it gives up before
// recursing.
it('stands a text of nothing but magnitudes', () => {
  const text = '万'.repeat(20_000)
  expect(inFigures(text)).toBe(text)
})
