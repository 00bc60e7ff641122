import { notBelowZero, type Operand, share, smaller, sum } from '../returns/formula.ts'
import { type AnnualCell, cellName, closed, sheetOf } from './sheet.ts'

const code = 'A105000'

/** Of several sheets: "A105050.13.1". */
const of = cellName

const lines = `
1|一、收入类调整项目（2+3+…+8+10+11）|34
2|（一）视同销售收入|23
3|（二）未按权责发生制原则确认的收入|1234
4|（三）投资收益|1234
5|（四）按权益法核算长期股权投资对初始投资成本调整确认收益|4
6|（五）交易性金融资产初始投资调整|3
7|（六）公允价值变动净损益|134
8|（七）不征税收入|34
9|其中：专项用途财政性资金|34
10|（八）销售折扣、折让和退回|1234
11|（九）其他|1234
12|二、扣除类调整项目（13+14+…+24+26+27+28+29+30）|34
13|（一）视同销售成本|24
14|（二）职工薪酬|1234
15|（三）业务招待费支出|123
16|（四）广告费和业务宣传费支出|34
17|（五）捐赠支出|1234
18|（六）利息支出|1234
19|（七）罚金、罚款和被没收财物的损失|13
20|（八）税收滞纳金、加收利息|13
21|（九）赞助支出|13
22|（十）与未实现融资收益相关在当期确认的财务费用|1234
23|（十一）佣金和手续费支出（保险企业填写A105060）|1234
24|（十二）不征税收入用于支出所形成的费用|3
25|其中：专项用途财政性资金用于支出所形成的费用|3
26|（十三）跨期扣除项目|1234
27|（十四）与取得收入无关的支出|13
28|（十五）境外所得分摊的共同支出|3
29|（十六）党组织工作经费|1234
30|（十七）其他|1234
31|三、资产类调整项目（32+33+34+35）|34
32|（一）资产折旧、摊销|1234
33|（二）资产减值准备金|134
34|（三）资产损失|34
35|（四）其他|1234
36|四、特殊事项调整项目（37+38+…+43）|34
37|（一）企业重组及递延纳税事项|34
38|（二）政策性搬迁|34
39|（三）特殊行业准备金（39.1+39.2+39.4+39.5+39.6+39.7）|34
39.1|1.保险公司保险保障基金|1234
39.2|2.保险公司准备金|1234
39.3|其中：已发生未报案未决赔款准备金|1234
39.4|3.证券行业准备金|1234
39.5|4.期货行业准备金|1234
39.6|5.中小企业融资（信用）担保机构准备金|1234
39.7|6.金融企业、小额贷款公司准备金|34
40|（四）房地产开发企业特定业务计算的纳税调整额|234
41|（五）合伙企业法人合伙人应分得的应纳税所得额|1234
42|（六）发行永续债利息支出|1234
43|（七）其他|34
44|五、特别纳税调整应税所得|34
45|六、其他|34
46|合计（1+12+31+36+44+45）|34`

/** What is taxed beyond the books raises the income; so does what the books have deducted beyond the law. */
const isIncome = (line: string): boolean => Number(line) < 12 || line === '40' || line === '41'

/** Columns 3 and 4 where a line has an amount of the books or of the law to begin with. */
function differences(): Record<string, AnnualCell> {
  const cells: Record<string, AnnualCell> = {}
  for (const row of lines.trim().split('\n')) {
    const [line = '', , columns = ''] = row.split('|')
    const amounts = (column: string) => (columns.includes(column) ? [of(code, line, column)] : [])
    const [booked, lawful] = [amounts('1'), amounts('2')]
    if (booked.length + lawful.length === 0) continue
    const [more, less] = isIncome(line) ? [lawful, booked] : [booked, lawful]
    cells[`${line}.3`] = columns.includes('3') ? notBelowZero(sum(more, less)) : closed
    cells[`${line}.4`] = columns.includes('4') ? notBelowZero(sum(less, more)) : closed
  }
  return cells
}

/** Upwards in column 3, downwards in column 4. */
const adjusted = (line: number, amount: Operand): Record<string, AnnualCell> => ({
  [`${line}.3`]: notBelowZero(amount),
  [`${line}.4`]: notBelowZero(sum([], [amount])),
})

/** Sales that the law limits expenses by, deemed ones among them. */
export const limitedBySales = sum(['operating_revenue', of(code, 2, 2)])

/** The last line of assets has another number in older forms. */
export const adjustmentSheet = (allAssets: string) =>
  sheetOf({
    code,
    title: '纳税调整项目明细表',
    columns: ['账载金额', '税收金额', '调增金额', '调减金额'],
    lines,
    cells: {
      ...differences(),
      '14.1': of('A105050', 13, 1),
      '14.2': of('A105050', 13, 5),
      '15.1': sum([of('A104000', 4, 1), of('A104000', 4, 3)]),
      '15.2': smaller(share(of(code, 15, 1), '0.6'), share(limitedBySales, '0.005')),
      ...adjusted(16, of('A105060', 12)),
      '17.1': of('A105070', 11, 1),
      '17.2': of('A105070', 11, 4),
      '17.3': of('A105070', 11, 5),
      '17.4': of('A105070', 11, 6),
      '21.1': of('A102010', 22),
      '32.1': of('A105080', allAssets, 2),
      '32.2': of('A105080', allAssets, 5),
    },
  })
