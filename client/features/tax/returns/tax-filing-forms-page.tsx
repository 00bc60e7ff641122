import { FileTextIcon } from '@phosphor-icons/react/FileText'
import { MagicWandIcon } from '@phosphor-icons/react/MagicWand'
import { useState } from 'react'
import { useSearchParams } from 'react-router'
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { docsUrl, openExternalUrl } from '#client/shell/site-links.ts'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar, CardTitle } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { NamedChoice } from '#client/ui/named-control.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
import { type Day, isDay } from '#domain/dates.ts'
import { formatAmount, toCents } from '#domain/money.ts'
import { type TaxFilingForm, taxFilingFormsApi } from '#domain/tax/returns/api.ts'
import { lineOf, replacedIn } from '#domain/tax/returns/forms.ts'
import {
  formTypesFor,
  returnKinds,
  returnTypes,
  type TaxFilingFormType,
  TaxFilingFormTypeLabels,
} from '#domain/tax/returns/kinds.ts'
import { periodAt, periodOptions, shortPeriodName } from '#domain/tax/returns/periods.ts'
import { recentYears } from '../recent-years.ts'
import { TaxFilingFormStatusBadge } from './status-badge.tsx'
import { TaxFilingFormDialog } from './tax-filing-form-dialog.tsx'
import { useFormTypes, useGenerateTaxFilingForm, useTaxFilingForms } from './tax-filing-forms.ts'
import { WorkbookButton } from './workbook-button.tsx'

export default function TaxFilingFormsPage() {
  const company = useWorkspace().currentWorkspace
  const today = useToday()
  // A link from the period's end brings its days.
  const end = useSearchParams()[0].get('end_date') ?? ''
  const day = isDay(end) ? end : undefined
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      {company && <TaxFilingForms key={`${company.id} ${day}`} day={day ?? today} />}
    </PageContainer>
  )
}

/** The year's returns, and how the next one is made: first for the period in which a day lies. */
function TaxFilingForms({ day }: { day: Day }) {
  const [chosenYear, chooseYear] = useState<string>()
  const year = chosenYear ?? day.slice(0, 4)
  const types = useFormTypes(Number(year))
  const [filter, setFilter] = useState<TaxFilingFormType | 'all'>('all')
  const shown = types.find((type) => type === filter)
  const list = useTaxFilingForms(Number(year), shown)
  const [opened, setOpen] = useState<TaxFilingForm | null>(null)
  // A colleague may have changed or confirmed the draft that is open here.
  const listed = list.data?.find(({ id }) => id === opened?.id)
  const open = opened && listed && listed.updated_at > opened.updated_at ? listed : opened
  const { may } = usePermissions()
  return (
    <>
      <Generator
        day={day}
        year={year}
        onYear={chooseYear}
        types={types}
        onForm={setOpen}
        canGenerate={may(taxFilingFormsApi.generate)}
      />
      <Card>
        <CardBar title={`${year}年申报表`}>
          <NamedChoice
            label="申报表类型筛选"
            short="类型"
            className="w-auto max-w-full"
            value={shown ?? 'all'}
            options={[{ value: 'all', label: '全部类型' }, ...optionsOf(types)]}
            onChange={setFilter}
          />
        </CardBar>
        <DataTable
          label="申报表"
          what="申报表"
          list={list}
          columns={columnsOf(replacedIn(list.data ?? []))}
          keyOf={({ id }) => id}
          onOpen={setOpen}
          actions={(form) => <RowAction onClick={() => setOpen(form)}>查看</RowAction>}
          empty={
            <EmptyState
              variant="bare"
              icon={FileTextIcon}
              title="暂无申报表记录"
              description="税务申报表根据账簿数据自动生成。请先选择申报表类型和所属期间，然后点击自动生成按钮。"
              action={{
                label: '了解如何生成',
                onClick: () => openExternalUrl(docsUrl('/reference/tax-deadlines.html')),
              }}
            />
          }
        />
      </Card>
      {open && <TaxFilingFormDialog key={open.id} form={open} onForm={setOpen} onClose={() => setOpen(null)} />}
    </>
  )
}

const optionsOf = <Type extends TaxFilingFormType>(types: readonly Type[]) =>
  types.map((value) => ({ value, label: TaxFilingFormTypeLabels[value] }))

const dueOf = ({ form_data }: TaxFilingForm): string => lineOf(form_data, 'tax_due')

const columnsOf = (replaced: ReadonlySet<string>): Column<TaxFilingForm>[] => [
  { title: '申报表类型', value: ({ form_type }) => TaxFilingFormTypeLabels[form_type] },
  {
    title: '所属期间',
    value: shortPeriodName,
    show: (form) => <span className="whitespace-nowrap">{shortPeriodName(form)}</span>,
  },
  {
    title: '状态',
    value: ({ status }) => status,
    show: ({ id, status }) => (
      <span className="flex items-center gap-2 whitespace-nowrap">
        <TaxFilingFormStatusBadge status={status} />
        {replaced.has(id) && <span className="text-muted-foreground text-xs">已有更正</span>}
      </span>
    ),
  },
  {
    title: '应纳税额',
    value: dueOf,
    isAmount: true,
    show: (form) => (
      <AmountText
        amount={formatAmount(dueOf(form))}
        className={cn('w-full text-right', toCents(dueOf(form)) > 0n && 'font-semibold text-warning')}
      />
    ),
  },
  {
    title: '生成时间',
    value: ({ created_at }) => momentText(created_at, 'day'),
    isQuiet: true,
    isWideOnly: true,
  },
]

interface GeneratorProps {
  day: Day
  year: string
  onYear: (year: string) => void
  types: readonly TaxFilingFormType[]
  onForm: (form: TaxFilingForm) => void
  canGenerate: boolean
}

function Generator({ day, year, onYear, types, onForm, canGenerate }: GeneratorProps) {
  const today = useToday()
  const company = useWorkspace().currentWorkspace
  const [chosen, choose] = useState<{ type?: TaxFilingFormType; period?: string }>({})
  const [usual = returnTypes[0]] = formTypesFor(company ?? {})
  const type = types.find((one) => one === chosen.type) ?? types.find((one) => one === usual) ?? types[0] ?? usual
  const period = chosen.period ?? String(periodAt(type, day))
  const generating = useGenerateTaxFilingForm(onForm)
  return (
    <Card
      role="region"
      aria-label="生成申报表"
      className="flex min-h-11 flex-wrap items-center gap-x-3 gap-y-1.5 py-1.5 pr-2 pl-table-cell-x"
    >
      <CardTitle>生成申报表</CardTitle>
      <span className="text-muted-foreground text-xs">从当前记账数据自动提取数据，生成申报表草稿</span>
      <div className="ml-auto grid grid-cols-2 items-center gap-2 max-sm:w-full sm:flex">
        <NamedChoice
          label="申报表类型"
          short="类型"
          className="max-sm:col-span-2 sm:w-auto"
          value={type}
          options={optionsOf(types)}
          onChange={(type) => choose({ type })}
        />
        <NamedChoice
          label="年度"
          className="sm:w-auto"
          value={year}
          options={recentYears(today, 3)}
          onChange={onYear}
        />
        <NamedChoice
          label="申报期间"
          short="期间"
          className="sm:w-auto"
          value={period}
          options={periodOptions(type)}
          onChange={(period) => choose({ ...chosen, period })}
        />
        {!returnKinds[type].form && (
          <WorkbookButton year={Number(year)} className="max-sm:col-span-2">
            下载税局模板
          </WorkbookButton>
        )}
        {canGenerate && (
          <Button
            type="button"
            className="max-sm:col-span-2"
            disabled={generating.isPending}
            onClick={() =>
              generating.mutate({
                body: { form_type: type, fiscal_year: Number(year), period_number: Number(period) },
              })
            }
          >
            {generating.isPending ? <LoadingIndicator label="正在生成" /> : <MagicWandIcon aria-hidden />}
            自动生成
          </Button>
        )}
      </div>
    </Card>
  )
}
