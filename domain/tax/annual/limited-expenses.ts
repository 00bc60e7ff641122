/*
 * Builds the sheets for staff costs (A105050) and advertising (A105060), where the law caps what
 * may be deducted and lets some of the excess be carried on. Both consist of formulas on cells of
 * their own sheet and of others. The caps for staff depend on deductible wages, the one for
 * advertising on sales.
 */
import { notBelowZero, share, smaller, sum } from '../returns/formula.ts'
import { limitedBySales } from './adjustments.ts'
import { type AnnualCell, cellName, sheetOf } from './sheet.ts'

/**
 * The caps are taken from column 5, the deductible wages, not from the booked ones.
 */
const wages = cellName('A105050', 1, 5)
const booked = (line: number) => cellName('A105050', line, 1)
const spent = (line: number) => cellName('A105050', line, 2)
const carried = (line: number) => cellName('A105050', line, 4)

const staffLines = [1, 2, 3, 5, 6, 7, 8, 9, 10, 11, 12]
const limits: Readonly<Record<number, string>> = { 3: '0.14', 5: '0.08', 7: '0.02', 10: '0.05', 11: '0.05' }

/** What was booked and spent, as far as a share of the wages allows. */
function staffCells(): Record<string, AnnualCell> {
  const cells: Record<string, AnnualCell> = { '6.3': { rate: '1' } }
  // A line without a rate deducts the smaller of booked and spent. With one, the cap applies too:
  // wages of 1,000 and welfare of 200 give 140 deductible and 60 to adjust.
  for (const line of staffLines) {
    const limit = limits[line]
    const deductible = smaller(booked(line), spent(line))
    cells[`${line}.2`] = booked(line)
    cells[`${line}.5`] = deductible
    cells[`${line}.6`] = sum([booked(line)], [cellName('A105050', line, 5)])
    if (!limit) continue
    cells[`${line}.3`] = { rate: limit }
    cells[`${line}.5`] = smaller(deductible, share(wages, cellName('A105050', line, 3)))
  }
  return {
    ...cells,
    '5.5': smaller(sum([smaller(booked(5), spent(5)), carried(5)]), share(wages, cellName('A105050', 5, 3))),
    '5.7': sum([smaller(booked(5), spent(5)), carried(5)], [cellName('A105050', 5, 5)]),
  }
}

export const staffSheet = sheetOf({
  code: 'A105050',
  title: '职工薪酬支出及纳税调整明细表',
  columns: [
    '账载金额',
    '实际发生额',
    '税收规定扣除率',
    '以前年度累计结转扣除额',
    '税收金额',
    '纳税调整金额',
    '累计结转以后年度扣除额',
  ],
  lines: `
1|一、工资薪金支出|1256
2|其中：股权激励|1256
3|二、职工福利费支出|12356
4|三、职工教育经费支出（5+6）|124567
5|其中：按税收规定比例扣除的职工教育经费|1234567
6|按税收规定全额扣除的职工培训费用|12356
7|四、工会经费支出|12356
8|五、各类基本社会保障性缴款|1256
9|六、住房公积金|1256
10|七、补充养老保险|12356
11|八、补充医疗保险|12356
12|九、其他|1256
13|合计（1+3+4+7+8+9+10+11+12）|124567`,
  cells: staffCells(),
})

const ad = (line: number) => cellName('A105060', line)

export const advertisingSheet = sheetOf({
  code: 'A105060',
  title: '广告费和业务宣传费等跨年度纳税调整明细表',
  columns: ['广告费和业务宣传费', '保险企业手续费及佣金支出'],
  lines: `
1|一、本年支出
2|减：不允许扣除的支出
3|二、本年符合条件的支出（1-2）
4|三、本年计算扣除限额的基数
5|乘：税收规定扣除率
6|四、本企业计算的扣除限额（4×5）
7|五、本年结转以后年度扣除额
8|加：以前年度累计结转扣除额
9|减：本年扣除的以前年度结转额
10|六、按照分摊协议归集至其他关联方的金额
11|按照分摊协议从其他关联方归集至本企业的金额
12|七、本年支出纳税调整金额
13|八、累计结转以后年度扣除额（7+8-9）`,
  cells: {
    '1.1': sum([cellName('A104000', 5, 1), cellName('A104000', 5, 3)]),
    '3.1': sum([ad(1)], [ad(2)]),
    '4.1': limitedBySales,
    '5.1': { rate: '0.15' },
    '6.1': share(ad(4), ad(5)),
    '7.1': notBelowZero(sum([ad(3)], [ad(6)])),
    '9.1': smaller(ad(8), notBelowZero(sum([ad(6)], [ad(3)]))),
    '12.1': sum([ad(2), ad(7), ad(10)], [ad(11), ad(9)]),
    '13.1': sum([ad(7), ad(8)], [ad(9)]),
  },
})
