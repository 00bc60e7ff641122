/*
 * Shows the filings of one achievement type in a table, with acts to add, submit, delete and
 * export them. The selected type drives the request, the amount column, the note beside the title,
 * the export and the empty message. Employee names come from a separate read and are joined to the
 * filings by id. Adding and submitting each open a dialog whose state is held here, and the writes
 * refresh the list through their hooks.
 */
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { useState } from 'react'
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { exportAct } from '#client/ui/file-acts.ts'
import { PageActions } from '#client/ui/page-actions.tsx'
import { RowActs } from '#client/ui/row-acts.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { yearOf } from '#domain/dates.ts'
import { formatAmount, toCents } from '#domain/money.ts'
import { labelIn } from '#domain/options.ts'
import { type TechAchievementFiling, techAchievementsApi } from '#domain/payroll/achievements/api.ts'
import { type AchievementType, AchievementTypes, TaxTreatments } from '#domain/payroll/achievements/inputs.ts'
import { useEmployees } from '../staff/employees.ts'
import {
  useDeleteTechAchievementFiling,
  useExportTechAchievementFilings,
  useSubmitTechAchievementFiling,
  useTechAchievementFilings,
} from './achievements.ts'
import { NewFilingDialog } from './new-filing-dialog.tsx'

/**
 * Builds a column for an amount that may be null, so that the types differ just in title and
 * field.
 */
const amountColumn = (
  title: string,
  amountOf: (filing: TechAchievementFiling) => string | null,
): Column<TechAchievementFiling> => ({
  title,
  // The plain value keeps null and zero apart: null gives an empty string, while "0.00" stays as
  // it is.
  value: (filing) => amountOf(filing) ?? '',
  // Compares in whole cents as a bigint, so null, "0" and "0.00" are all shown as a dash, while
  // "1234.50" becomes ¥1,234.50.
  show: (filing) => (toCents(amountOf(filing) ?? '0') === 0n ? '—' : formatAmount(amountOf(filing) ?? '0')),
  isAmount: true,
})

/**
 * Keyed by the full set of types, so the type checker asks for an entry when a type is added. An
 * exemption has no amount and therefore adds no column.
 */
const amountsOf: Readonly<Record<AchievementType, Column<TechAchievementFiling>[]>> = {
  investment_deferral: [amountColumn('评估金额', ({ valuation_amount }) => valuation_amount)],
  cash_reward: [amountColumn('奖励金额', ({ cash_reward_amount }) => cash_reward_amount)],
  exemption: [],
}

const treatmentOf = labelIn(TaxTreatments, '—')

/**
 * Whatever is not a draft counts as filed. The table offers its row acts on the same condition, so
 * a filed row has none.
 */
const stateOf = ({ status }: TechAchievementFiling) => (status === 'draft' ? '草稿' : '已备案')

/**
 * The lookup for names is passed in, which keeps the columns free of how and when the staff are
 * loaded.
 */
const columnsFor = (type: AchievementType, nameOf: (employeeId: string) => string): Column<TechAchievementFiling>[] => [
  { title: '员工', value: ({ employee_id }) => nameOf(employee_id) },
  {
    title: '成果名称',
    value: ({ achievement_name }) => achievement_name,
    // Long names are cut off on screen; the title attribute keeps the full text within reach.
    show: ({ achievement_name }) => (
      <span className="block max-w-80 truncate" title={achievement_name}>
        {achievement_name}
      </span>
    ),
  },
  { title: '备案日期', value: ({ filing_date }) => filing_date },
  ...amountsOf[type],
  {
    title: '税务处理',
    value: ({ tax_treatment }) => treatmentOf(tax_treatment),
    show: ({ tax_treatment }) => <ToneBadge>{treatmentOf(tax_treatment)}</ToneBadge>,
  },
  { title: '递延期限', value: ({ deferral_period }) => (deferral_period ? `${deferral_period}月` : '—') },
  {
    title: '状态',
    value: stateOf,
    show: (filing) => <StateBadge>{stateOf(filing)}</StateBadge>,
  },
]

export function TechAchievementFilingsView() {
  const { may } = usePermissions()
  const today = useToday()
  // Changing the type changes the argument of the list's read, so the table turns to the filings
  // of that type. The add dialog also starts from it.
  const [type, setType] = useState<AchievementType>('investment_deferral')
  const list = useTechAchievementFilings(type)
  // Undefined until the staff have loaded. The table doesn't wait for them and shows dashes for
  // the names meanwhile.
  const staff = useEmployees().data
  const removal = useDeleteTechAchievementFiling()
  const submission = useSubmitTechAchievementFiling()
  const exporting = useExportTechAchievementFilings()
  const [isAdding, setAdding] = useState(false)
  // Holds the whole filing and not just its id, because the question names the achievement. A
  // filing here opens the dialog, and undefined closes it.
  const [submitting, setSubmitting] = useState<TechAchievementFiling>()
  // The fallback to the first entry satisfies the type checker, since a search may find nothing.
  const { label, description } = AchievementTypes.find(({ value }) => value === type) ?? AchievementTypes[0]
  // In January the filings to hand in are still last year's.
  const newestYear = yearOf(list.data?.records[0]?.filing_date ?? today)
  // While the staff are missing the map is empty, and an id it doesn't hold, such as that of
  // somebody no longer in the staff list, is shown as a dash.
  const names = new Map(staff?.map(({ id, name }) => [id, name]))
  return (
    <Card>
      <CardBar title="技术成果转化备案" note={description}>
        <Choice label="备案类型" className="w-56" value={type} options={typeOptions} onChange={setType} />
        <PageActions
          actions={[
            exportAct(() => exporting.mutate({ type, label, year: newestYear }), {
              label: '导出备案表',
              isDisabled: !list.data?.records.length || exporting.isPending,
            }),
          ]}
          main={may(techAchievementsApi.create) && { label: '新增备案', icon: PlusIcon, run: () => setAdding(true) }}
        />
      </CardBar>
      <DataTable
        label="技术成果转化备案"
        what="技术成果备案"
        list={{ ...list, data: list.data?.records }}
        columns={columnsFor(type, (id) => names.get(id) ?? '—')}
        keyOf={({ id }) => id}
        actions={
          may(techAchievementsApi.submit)
            ? (filing) =>
                filing.status === 'draft' && (
                  <RowActs
                    of={filing.achievement_name}
                    next={{ label: '提交备案', run: () => setSubmitting(filing) }}
                    others={[
                      {
                        label: '删除',
                        isRemoval: true,
                        isDisabled: removal.isPendingOn(filing.id),
                        run: () => removal.mutate({ params: { id: filing.id } }),
                      },
                    ]}
                  />
                )
            : undefined
        }
        empty={`暂无 ${label} 备案记录`}
      />
      {isAdding && <NewFilingDialog type={type} staff={staff ?? []} onClose={() => setAdding(false)} />}
      {submitting && (
        <ConfirmDialog
          title="提交备案"
          action="确认提交"
          busy="提交中..."
          variant="default"
          onConfirm={() => submission.mutateAsync({ params: { id: submitting.id } })}
          onClose={() => setSubmitting(undefined)}
        >
          确认提交 <strong className="text-foreground">{submitting.achievement_name}</strong> 的备案？
          提交后将无法修改或删除。
        </ConfirmDialog>
      )}
    </Card>
  )
}

/** Their descriptions stand beside the title. */
const typeOptions = AchievementTypes.map(({ value, label }) => ({ value, label }))
