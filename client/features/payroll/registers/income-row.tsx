import type { ReactNode } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import type { Column } from '#client/ui/data-table.tsx'
import { type RowAct, RowActs } from '#client/ui/row-acts.tsx'
import { type IncomeEntry, incomeApis, laborFeeStepsApi } from '#domain/payroll/registers/api.ts'
import type { IncomeColumn, IncomeRegister } from '#domain/payroll/registers/register.ts'
import { IncomeStatusBadge, incomeStatusLabel } from '../income-status.tsx'
import { PersonCard } from '../person-card.tsx'
import { lineIn, payeeOf, textIn } from './texts.ts'

/** By a column's name, else by what it holds. */
const widths: Readonly<Record<string, string>> = {
  id_card_no: 'w-42',
  invoice_no: 'w-20',
  property_type: 'w-22',
  severance_type: 'w-30',
  pension_type: 'w-42',
  amount: 'w-29',
  choice: 'w-28',
  rate: 'w-14',
  years: 'w-22',
  count: 'w-24',
  day: 'w-26',
  month: 'w-20',
}

/** Rows take one line; what is longer is cut. */
function widthOf({ fields, hasPlainAmounts }: IncomeRegister, { name, type }: IncomeColumn): string | undefined {
  if (type === 'amount' && hasPlainAmounts) return 'w-23'
  if (type === 'idNumber') return 'w-36'
  return widths[name] ?? widths[type ?? fields.find((field) => field.name === name)?.type ?? '']
}

const pixelsIn = (width: string): number => Number(width.slice(2)) * 4
/** For whoever was paid, and for what has no width of its own. */
const nameWidth = 80
const statusWidth = 'w-18'
export const actionsWidth = 'w-24'

/** As many columns as have room; an entry's details tell the others. */
export function columnsWithin(register: IncomeRegister, room: number): Column<IncomeEntry>[] {
  let shown = register.columns
  const needed = () =>
    [statusWidth, actionsWidth, ...(register.batch ? ['w-10'] : [])]
      .map(pixelsIn)
      .concat(shown.map((column) => pixelsIn(widthOf(register, column) ?? '') || nameWidth))
      .reduce((sum, width) => sum + width, 0)
  for (let next = 1; room > 0 && needed() > room && shown.some(({ yields }) => yields); next++)
    shown = shown.filter(({ yields }) => yields !== next)
  return [
    ...shown.map((column) => {
      const width = widthOf(register, column)
      return {
        title: column.title,
        value: (entry: IncomeEntry) => textIn(register, column, entry),
        isAmount: column.type === 'amount',
        ...(width && { width }),
      }
    }),
    {
      title: '状态',
      value: ({ status }) => incomeStatusLabel(status),
      show: ({ status }) => <IncomeStatusBadge status={status} />,
      width: statusWidth,
    },
  ]
}

export type IncomeAct = 'edit' | 'post' | 'void' | 'cancel' | 'delete'

interface RowButtonsProps {
  register: IncomeRegister
  entry: IncomeEntry
  onAct: (act: IncomeAct, entry: IncomeEntry) => void
}

/** What can still be done with an entry; one that stands in the books offers nothing. */
export function RowButtons({ register, entry, onAct }: RowButtonsProps) {
  const { may } = usePermissions()
  const { post, update, remove } = incomeApis[register.kind]
  const isDraft = entry.status === 'draft'
  const act = (isOffered: boolean | undefined, what: IncomeAct, label: string): RowAct | false =>
    isOffered === true && { label, isRemoval: what === 'delete', run: () => onAct(what, entry) }
  return (
    <RowActs
      of={payeeOf(register, entry)}
      next={act(isDraft && may(post), 'post', '过账')}
      others={[
        act(isDraft && register.texts.editTitle !== undefined && may(update), 'edit', '编辑'),
        act(isDraft && register.kind === 'labor_fee' && may(laborFeeStepsApi.void), 'void', '作废'),
        act(register.kind === 'pension_deduction' && entry.status === 'posted' && may(remove), 'cancel', '取消'),
        act((isDraft || entry.status === 'void') && may(remove), 'delete', '删除'),
      ]}
    />
  )
}

/** Too long for a phone, and of no help there to find an entry. */
const numbers = ['id_card_no', 'invoice_no', 'payment_voucher_no', 'property_address']

interface IncomeCardProps {
  register: IncomeRegister
  entry: IncomeEntry
  onOpen: () => void
  children: ReactNode
}

/** An entry on a phone: who, when, and the amounts that matter. */
export function IncomeCard({ register, entry, onOpen, children }: IncomeCardProps) {
  const [first, ...others] = register.columns
  const told = others.filter(({ type, name }) => type !== 'amount' && type !== 'rate' && !numbers.includes(name))
  const amounts = others.filter(({ type, yields }) => type === 'amount' && !yields)
  return (
    <PersonCard
      name={first ? textIn(register, first, entry) : ''}
      state={<IncomeStatusBadge status={entry.status} />}
      about={told.map((column) => textIn(register, column, entry)).join(' · ')}
      facts={amounts.map(({ title, name }) => [title, lineIn(register, name, entry)])}
      onOpen={onOpen}
    >
      {children}
    </PersonCard>
  )
}
