/*
 * Describes two sheets as lines of text plus formulas by cell: donations in A105070 and the
 * depreciation of assets in A105080. The donation sheet passes one shared limit from the oldest
 * year to the newest. The asset sheet has two sets of lines, picked by form, and derives its cells
 * from the line names; assetLines gives the starting line of each kind in both forms.
 */
import { notBelowZero, share, smaller, sum } from '../returns/formula.ts'
import type { AnnualForm } from './form.ts'
import { type AnnualCell, type AnnualSheet, cellName, closed, sheetOf, summedLines } from './sheet.ts'

const given = (line: number, column = 1) => cellName('A105070', line, column)
/**
 * One limit serves four lines: 12% of the profit, and zero after a loss. With a profit of 1,000 it
 * is 120; if 50 and 30 are carried over from the last two years, 40 remain for this year. Of 100
 * donated this year, 60 are then added back and carried on.
 */
const limit = given(6, 3)

/** Earlier years' donations are deducted before this year's, the oldest first. */
export const donationSheet = sheetOf({
  code: 'A105070',
  title: '捐赠支出及纳税调整明细表',
  columns: [
    '账载金额',
    '以前年度结转可扣除的捐赠额',
    '按税收规定计算的扣除限额',
    '税收金额',
    '纳税调增金额',
    '纳税调减金额',
    '可结转以后年度扣除的捐赠额',
  ],
  lines: `
1|一、非公益性捐赠|15
2|二、限额扣除的公益性捐赠（3+4+5+6）|1234567
3|前三年度|26
4|前二年度|267
5|前一年度|267
6|本年|13457
7|三、全额扣除的公益性捐赠|14
8|1.|14
9|2.|14
10|3.|14
11|合计（1+2+7）|1234567`,
  cells: {
    '1.5': given(1),
    '3.6': smaller(given(3, 2), limit),
    '4.6': smaller(given(4, 2), sum([limit], [given(3, 6)])),
    '4.7': sum([given(4, 2)], [given(4, 6)]),
    '5.6': smaller(given(5, 2), sum([limit], [given(3, 6), given(4, 6)])),
    '5.7': sum([given(5, 2)], [given(5, 6)]),
    '6.1': sum([cellName('A102010', 21)], [given(1), given(7)]),
    '6.3': notBelowZero(share('total_profit', '0.12')),
    '6.4': smaller(given(6), sum([limit], [given(3, 6), given(4, 6), given(5, 6)])),
    '6.5': sum([given(6)], [given(6, 4)]),
    '6.7': given(6, 5),
    '7.1': sum([given(8), given(9), given(10)]),
    '7.4': given(7),
    '8.4': given(8),
    '9.4': given(9),
    '10.4': given(10),
  },
})

const fixedAssets = `
1|一、固定资产（2+3+4+5+6+7）
2|（一）房屋、建筑物
3|（二）飞机、火车、轮船、机器、机械和其他生产设备
4|（三）与生产经营活动有关的器具、工具、家具等
5|（四）飞机、火车、轮船以外的运输工具
6|（五）电子设备
7|（六）其他`

/**
 * Inserting or moving a line here also means changing assetLines and the sums written in the
 * names, since both refer to these numbers.
 */
const linesSince2024 = `${fixedAssets}
8|二、生产性生物资产（9+10）
9|（一）林木类
10|（二）畜类
11|三、无形资产（12+13+14+15+16+17+18+19）
12|（一）专利权
13|（二）商标权
14|（三）著作权
15|（四）土地使用权
16|（五）非专利技术
17|（六）特许权使用费
18|（七）软件
19|（八）其他
20|四、长期待摊费用（21+22+23+24+25）
21|（一）已足额提取折旧的固定资产的改建支出
22|（二）租入固定资产的改建支出
23|（三）固定资产的大修理支出
24|（四）开办费
25|（五）其他
26|五、油气勘探投资
27|六、油气开发投资
28|享受加速折旧、摊销政策的资产：（一）加速折旧（摊销）|123456789
29|（二）一次性扣除（摊销）|123456789
30|合计（1+8+11+20+26+27）`

const linesUntil2023 = `${fixedAssets}
8|其中：享受加速折旧及一次性扣除政策的资产：（一）重要行业固定资产加速折旧（不含一次性扣除）
9|（二）其他行业研发设备加速折旧
10|（三）特定地区企业固定资产加速折旧
11|（四）500万元以下设备器具一次性扣除
12|（五）疫情防控重点保障物资生产企业单价500万元以上设备一次性扣除
13|（六）特定地区企业固定资产一次性扣除
14|（七）技术进步、更新换代固定资产加速折旧
15|（八）常年强震动、高腐蚀固定资产加速折旧
16|（九）外购软件加速折旧
17|（十）集成电路企业生产设备加速折旧
18|二、生产性生物资产（19+20）
19|（一）林木类
20|（二）畜类
21|三、无形资产（22+23+24+25+26+27+28+29）
22|（一）专利权
23|（二）商标权
24|（三）著作权
25|（四）土地使用权
26|（五）非专利技术
27|（六）特许权使用费
28|（七）软件
29|（八）其他
30|其中：享受加速摊销及一次性摊销政策的资产：（一）企业外购软件加速摊销
31|（二）特定地区企业无形资产加速摊销
32|（三）特定地区企业无形资产一次性摊销
33|四、长期待摊费用（34+35+36+37+38）
34|（一）已足额提取折旧的固定资产的改建支出
35|（二）租入固定资产的改建支出
36|（三）固定资产的大修理支出
37|（四）开办费
38|（五）其他
39|五、油气勘探投资
40|六、油气开发投资
41|合计（1+18+21+33+39+40）`

/** Where each kind of assets begins, and where all of them are added up. */
export const assetLines: Readonly<
  Record<AnnualForm, Record<'fixed' | 'living' | 'intangible' | 'deferred' | 'all', number>>
> = {
  since2024: { fixed: 1, living: 8, intangible: 11, deferred: 20, all: 30 },
  until2023: { fixed: 1, living: 18, intangible: 21, deferred: 33, all: 41 },
}

/** The law begins with what the books have; only assets with faster depreciation have columns 6 and 7. */
function assetCells(lines: string): Record<string, AnnualCell> {
  const cells: Record<string, AnnualCell> = {}
  for (const row of lines.trim().split('\n')) {
    const [line = '', name = ''] = row.split('|')
    const at = (column: number) => cellName('A105080', line, column)
    // The name alone decides whether a line is about faster depreciation, so rewording it can
    // close or open columns 6 and 7.
    const isQuicker = /加速|一次性/.test(name)
    // Booked less lawful: 100 written off in the books against 80 under the law gives an
    // adjustment of 20.
    cells[`${line}.9`] = sum([at(2)], [at(5)])
    cells[`${line}.7`] = isQuicker ? sum([at(5)], [at(6)]) : closed
    if (!isQuicker) cells[`${line}.6`] = closed
    // Lines for faster depreciation and lines that add up others get no copy of the book figures;
    // for the latter it would compete with the sum.
    if (isQuicker || summedLines(name).length > 0) continue
    // Columns 4, 5 and 8 repeat columns 1, 2 and 3, so column 9 comes to zero until a lawful
    // figure is made to differ.
    cells[`${line}.4`] = at(1)
    cells[`${line}.5`] = at(2)
    cells[`${line}.8`] = at(3)
  }
  return cells
}

export function assetSheet(form: AnnualForm): AnnualSheet {
  const lines = form === 'since2024' ? linesSince2024 : linesUntil2023
  return sheetOf({
    code: 'A105080',
    title: '资产折旧、摊销及纳税调整明细表',
    columns: [
      '资产原值',
      '本年折旧、摊销额',
      '累计折旧、摊销额',
      '资产计税基础',
      '税收折旧、摊销额',
      '按税收一般规定计算的折旧、摊销额',
      '加速折旧、摊销统计额',
      '税收累计折旧、摊销额',
      '纳税调整金额',
    ],
    lines,
    cells: assetCells(lines),
  })
}
