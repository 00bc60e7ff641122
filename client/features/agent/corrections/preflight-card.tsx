/*
 * Draws what the preflight found in a task's workbook: a verdict, the accounts, a few financial
 * totals and some proposed field values. usePreflight supplies the data, and one flag taken from
 * its modelStatus decides how the person can go on. PASS brings the button that imports the
 * workbook, while a different status brings the list of blockers instead. Accounts and totals are
 * drawn in both cases, so a workbook that failed can still be looked through.
 */
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { Fact } from '#client/ui/fact.tsx'
import { taxCorrectionsApi } from '#domain/tax/corrections/api.ts'
import type { TaxCorrectionTask, WorkbookPreflight } from '#domain/tax/corrections/task.ts'
import { formatTaxAmount, formatTenThousands } from './amounts.ts'
import { CardWarning, Decide, Note } from './parts.tsx'
import { useDecision, usePreflight } from './tasks.ts'

type Account = WorkbookPreflight['workbook']['accounts'][number]

/**
 * Builds an amount column from a getter, with value as plain two-decimal text and show as the
 * formatted amount. A null amount gives an empty value, but 0 gives "0.00", because ?. and ?? step
 * aside for null and not for zero.
 */
const amount = (title: string, of: (account: Account) => number | null): Column<Account> => ({
  title,
  value: (account) => of(account)?.toFixed(2) ?? '',
  show: (account) => formatTaxAmount(of(account)),
  isAmount: true,
})

const columns: Column<Account>[] = [
  { title: '账户', value: ({ name, closed }) => (closed ? `${name}（已注销）` : name) },
  amount('期初', ({ opening }) => opening),
  amount('流入', ({ inflow }) => inflow),
  amount('流出', ({ outflow }) => outflow),
  amount('期末', ({ closing }) => closing),
]

/** What the bound workbook holds, and what has to be mended in it first. */
export function PreflightCard({ task }: { task: TaxCorrectionTask }) {
  // The table further down gets this whole query result with its data swapped for the accounts, so
  // the query's other fields travel along with them.
  const list = usePreflight(task)
  const importing = useDecision(taxCorrectionsApi.importWorkbook, '载入底稿', '底稿已载入')
  const { data: preflight } = list
  // Also false while no preflight has arrived, which is why the badge and the blockers test
  // preflight as well; otherwise a card still loading would claim a failure.
  const isSound = preflight?.modelStatus === 'PASS'
  const financials = preflight?.workbook.financials
  // Six mappings at most are shown, and the empty list stands in until there is data, so the
  // length can be tested without a further check.
  const mappings = preflight?.workbook.fieldMappings.slice(0, 6) ?? []
  return (
    <Card>
      <CardBar
        title="唯一底稿预检"
        note={
          preflight && <ToneBadge tone={isSound ? 'success' : 'destructive'}>{isSound ? '通过' : '未通过'}</ToneBadge>
        }
      >
        {isSound && (
          <Decide decision={importing} onClick={() => importing.mutate({ params: { id: task.id } })}>
            载入已通过检查的底稿
          </Decide>
        )}
      </CardBar>
      {preflight && !isSound && (
        <CardWarning>
          <p className="font-medium">阻塞原因</p>
          <ul className="list-disc pl-4">
            {preflight.blockers.map((blocker) => (
              <li key={blocker}>{blocker}</li>
            ))}
          </ul>
        </CardWarning>
      )}
      <DataTable
        label="账户"
        what="底稿"
        list={{ ...list, data: preflight?.workbook.accounts }}
        columns={columns}
        keyOf={({ name }, place) => `${place} ${name}`}
        empty="底稿中没有账户。"
      />
      {financials && (
        <div className="grid gap-3 border-t p-3">
          <dl className="grid grid-cols-[repeat(auto-fit,minmax(9rem,1fr))] gap-3">
            <Fact name="货币资金">{formatTaxAmount(financials.cash)}</Fact>
            <Fact name="年末资产总额">{formatTaxAmount(financials.totalAssets)}</Fact>
            <Fact name="年度平均资产">{formatTenThousands(financials.annualAverageAssetsWan)}</Fact>
            {mappings.length > 0 && (
              <Fact name="关键拟填值" isWide>
                {mappings.map(({ form, field, proposedValue, source }) => (
                  <span key={`${form} ${field}`} className="block">
                    {form} · {field}：{formatTaxAmount(proposedValue)}（{source}）
                  </span>
                ))}
              </Fact>
            )}
          </dl>
          <Note>从 Zelmora已绑定的当前工作簿只读抽取；检查未通过时只展示问题，不会进入填报确认。</Note>
        </div>
      )}
    </Card>
  )
}
