import { AmountText } from '#client/ui/amount-cell.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { type Column, DataTable, type RowMark } from '#client/ui/data-table.tsx'
import { listed } from '#client/ui/list-state.tsx'
import { formatAmount, sumOf, toCents, toDecimal } from '#domain/money.ts'
import { Section } from './section.tsx'

interface Line {
  name: string
  amount: string
  mark?: RowMark
}

const lines: Line[] = [
  { name: '流动资产：', amount: '', mark: 'heading' },
  { name: '货币资金', amount: '628400.50' },
  { name: '应收账款', amount: '86000.00' },
  { name: '流动资产合计', amount: '714400.50', mark: 'subtotal' },
  { name: '资产总计', amount: '714400.50', mark: 'total' },
]

const lineColumns: Column<Line>[] = [
  { title: '资产', value: ({ name }) => name },
  { title: '期末余额', value: ({ amount }) => amount, isAmount: true },
]

const costs = ['职工薪酬', '办公费', '差旅费', '业务招待费', '租赁费', '水电通讯费', '折旧摊销费', '修理费', '研究费用']

interface Day {
  date: string
  amounts: string[]
}

const days: Day[] = Array.from({ length: 6 }, (_, day) => ({
  date: `2025-03-0${day + 1}`,
  amounts: costs.map((_, cost) => ((day + cost) % 3 === 0 ? `${320 * (cost + 1) + day}.50` : '0.00')),
}))

const totalOf = ({ amounts }: Day): string => toDecimal(sumOf(amounts.map(toCents)))

const dayColumns: Column<Day>[] = [
  { title: '日期', value: ({ date }) => date, width: 'w-28' },
  ...costs.map((name, place) => ({
    title: name,
    heading: (
      <span className="block leading-tight">
        {name}
        <span className="block font-normal text-micro tabular-nums">5602.0{place + 1}</span>
      </span>
    ),
    value: ({ amounts }: Day) => amounts[place] ?? '',
    isAmount: true,
    isBlankAtZero: true,
    hasTotal: true,
    width: 'w-36',
  })),
  { title: '合计', value: totalOf, isAmount: true, hasTotal: true, width: 'w-36' },
]

interface Entry {
  text: string
  debit: string
  balance: string
}

const entries: Entry[] = [
  { text: '收到客户甲货款', debit: '86000.00', balance: '628400.50' },
  { text: '收到客户乙定金', debit: '5000.00', balance: '633400.50' },
]

/** For a whole period, of which the rows may be one page. */
const sums: Entry[] = [
  { text: '本期合计', debit: '1204300.00', balance: '' },
  { text: '期末余额', debit: '', balance: '714400.50' },
]

const entryColumns: Column<Entry>[] = [
  { title: '摘要', value: ({ text }) => text },
  { title: '借方', value: ({ debit }) => debit, isAmount: true },
  { title: '余额', value: ({ balance }) => balance, isAmount: true },
]

export const ReportTables = () => (
  <>
    <Section title="报表的行">
      <div className="grid items-start gap-4 xl:grid-cols-2">
        <Card>
          <CardBar title="资产负债表" note="小计和总计突出显示" />
          <DataTable
            label="资产负债表"
            list={listed(lines)}
            columns={lineColumns}
            markOf={({ mark }) => mark}
            keyOf={({ name }) => name}
            empty=""
          />
        </Card>
        <Card>
          <CardBar title="银行存款" note="表尾是整个期间的合计，不是本页各行之和" />
          <DataTable
            label="银行存款明细账"
            list={listed(entries)}
            columns={entryColumns}
            sums={sums}
            keyOf={({ text }) => text}
            empty=""
          />
        </Card>
      </div>
    </Section>
    <Section title="栏目很多的表格">
      <Card>
        <CardBar title="管理费用" note="表头和日期始终可见" />
        <DataTable
          label="管理费用多栏账"
          list={listed(days)}
          columns={dayColumns}
          keyOf={({ date }) => date}
          hasManyColumns
          card={(day) => (
            <p className="flex justify-between gap-3">
              <span>{day.date}</span>
              <AmountText amount={formatAmount(totalOf(day))} />
            </p>
          )}
          cardHeight={42}
          empty=""
        />
      </Card>
    </Section>
  </>
)
