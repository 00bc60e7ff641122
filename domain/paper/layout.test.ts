/*
 * Breaks and lays out sample contract text with made-up letter widths in place of a font's. The
 * first test calls linesOf alone over many widths; the others go through pagesOf and look at the
 * placed pieces: which stand on the last page, how high, and with what spacing. Lengths vary in
 * loops so that breaks fall at many different spots.
 */
import { expect, it } from 'vitest'
import { Paper, type PlacedText, pagesOf } from './layout.ts'
import { linesOf, millimetresOfPoint } from './lines.ts'

/** Chinese letters are as wide as they are high, Latin ones about half of it. */
const widthOf = (character: string): number => (character > '\u2000' ? 1 : 0.55)
const clause = '逾期付款的，每逾期一日，按合同总价（286,400.00 元）的 0.05% 支付违约金；“累计不超过总价的 5%”。'
const textsOf = (pages: PlacedText[][]) => pages.map((page) => page.map(({ text }) => text))

it.each([
  ['commas and brackets', clause.repeat(4)],
  ['one word without an end', 'x'.repeat(300)],
  ['an address between words', `见 https://example.com/${'a/'.repeat(90)} 。`],
])('breaks %s where people would, at any width', (_, paragraph) => {
  for (let width = 30; width < 170; width += 7) {
    const lines = linesOf(paragraph, 10.5, width, widthOf)
    // Blanks are left out on both sides, since linesOf trims line ends and drops blanks where a
    // line goes on. All else must survive in order.
    expect(lines.join('').replaceAll(' ', '')).toBe(paragraph.replaceAll(' ', ''))
    for (const line of lines) {
      const length = [...line].reduce((sum, character) => sum + widthOf(character), 0) * 10.5 * millimetresOfPoint
      expect(length).toBeLessThanOrEqual(width)
      if (paragraph.startsWith(clause)) {
        expect(line).not.toMatch(/^[，。；）”%]|[（“]$/)
        // Whole amounts are taken out first, so digits left over would show one split between two
        // lines.
        expect(line.replaceAll('286,400.00', '')).not.toMatch(/286|400/)
      }
    }
  }
})

it('keeps a heading with its text and signatures with the end of theirs, however long the paper is', () => {
  const signatures = '甲方（盖章）：\t乙方（盖章）：\n\n日期：\t日期：'
  for (let count = 1; count < 45; count++) {
    const text = `# 合同\n${`${clause}\n`.repeat(count)}## 争议\n\n协商解决。\n\n${signatures}`
    const pages = pagesOf(text, widthOf)
    expect(pages.flat().every(({ y }) => y > Paper.top && y < Paper.bottom)).toBe(true)
    expect(textsOf(pages).at(-1)?.slice(-6)).toEqual([
      '争议',
      '协商解决。',
      '甲方（盖章）：',
      '乙方（盖章）：',
      '日期：',
      '日期：',
    ])
  }
})

it('lets full lines end below each other and goes on from where another text ends', () => {
  const [page = []] = pagesOf(clause.repeat(3), widthOf, 100)
  expect(page[0]?.y).toBeGreaterThan(100)
  expect(page[0]?.spacing).toBeGreaterThan(0)
  expect(page.at(-1)?.spacing).toBe(0)
})
