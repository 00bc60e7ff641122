import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { PencilSimpleIcon } from '@phosphor-icons/react/PencilSimple'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { TrashIcon } from '@phosphor-icons/react/Trash'
import { useState } from 'react'
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { PageAction } from '#client/ui/page-action.tsx'
import { type IncomeEntry, type IncomeFilterValues, incomeContracts } from '#domain/payroll/registers/api.ts'
import type { IncomeRegister as Register } from '#domain/payroll/registers/register.ts'
import { useEmployees } from '../staff/employees.ts'
import { useDeleteIncome, useExportIncome, useIncomeEntries } from './entries.ts'
import { IncomeDialog } from './income-dialog.tsx'
import { IncomeFilters, usualFilter } from './income-filters.tsx'
import { PostingDialog } from './posting-dialog.tsx'
import { payeeOf, statusLabels, textIn } from './told.ts'

const columnsOf = (register: Register): Column<IncomeEntry>[] => [
  ...register.columns.map((column) => ({
    title: column.title,
    value: (entry: IncomeEntry) => textIn(register, column, entry),
    isAmount: column.type === 'amount',
    isWideOnly: column.isWideOnly ?? false,
  })),
  {
    title: '状态',
    value: ({ status }) => statusLabels[status],
    show: ({ status }) =>
      status === 'draft' ? (
        <ToneBadge>{statusLabels[status]}</ToneBadge>
      ) : (
        <span className="text-muted-foreground">{statusLabels[status]}</span>
      ),
  },
]

/** What stands over the register. */
type Opened = { what: 'form'; entry?: IncomeEntry } | { what: 'posting' | 'removal'; entry: IncomeEntry }

/** Income on which the company withholds tax, from the draft to its voucher. Each register is told by its definition. */
export function IncomeRegister({ register }: { register: Register }) {
  const { texts } = register
  const today = useToday()
  const { may } = usePermissions()
  const contract = incomeContracts[register.kind]
  const [chosen, choose] = useState<IncomeFilterValues>({})
  const filter = { ...usualFilter(register, today), ...chosen }
  const list = useIncomeEntries(register, filter)
  const staff = useEmployees().data ?? []
  const exporting = useExportIncome(register)
  const removal = useDeleteIncome(register)
  const [opened, setOpened] = useState<Opened>()
  const close = () => setOpened(undefined)
  const when = filter.period ?? (filter.year && `${filter.year}年`) ?? ''
  return (
    <Card>
      <CardBar title={texts.title} note={<span className="max-xl:hidden">{texts.hint}</span>}>
        <IncomeFilters
          register={register}
          filter={filter}
          onChange={(change) => choose({ ...chosen, ...change })}
          staff={staff}
          today={today}
        />
        {may(contract.export) && (
          <PageAction
            icon={DownloadSimpleIcon}
            label="导出申报表"
            variant="outline"
            disabled={!list.data?.length || exporting.isPending}
            onClick={() => exporting.mutate(filter)}
          />
        )}
        {may(contract.create) && (
          <PageAction icon={PlusIcon} label={texts.add} onClick={() => setOpened({ what: 'form' })} />
        )}
      </CardBar>
      <DataTable
        label={texts.title}
        what={`${texts.entry}记录`}
        list={list}
        columns={columnsOf(register)}
        currency="CNY"
        keyOf={({ id }) => id}
        actions={(entry) => entry.status === 'draft' && <DraftButtons {...{ register, entry, setOpened }} />}
        empty={`${when} 暂无${texts.entry}记录`.trim()}
      />
      {opened?.what === 'form' && (
        <IncomeDialog register={register} entry={opened.entry} filter={filter} staff={staff} onClose={close} />
      )}
      {opened?.what === 'posting' && <PostingDialog register={register} entry={opened.entry} onClose={close} />}
      {opened?.what === 'removal' && (
        <ConfirmDialog
          title="确认删除这条记录？"
          action="删除"
          onConfirm={() => removal.mutateAsync({ params: { id: opened.entry.id } })}
          onClose={close}
        >
          {payeeOf(register, opened.entry)} 的{texts.entry}记录将被删除。
        </ConfirmDialog>
      )}
    </Card>
  )
}

interface DraftButtonsProps {
  register: Register
  entry: IncomeEntry
  setOpened: (opened: Opened) => void
}

function DraftButtons({ register, entry, setOpened }: DraftButtonsProps) {
  const { may } = usePermissions()
  const { post, update, remove } = incomeContracts[register.kind]
  const payee = payeeOf(register, entry)
  return (
    <>
      {may(post) && (
        <Button type="button" variant="outline" size="sm" onClick={() => setOpened({ what: 'posting', entry })}>
          过账
        </Button>
      )}
      {register.texts.editTitle && may(update) && (
        <Button
          type="button"
          variant="ghost"
          size="icon-sm"
          title="编辑"
          aria-label={`编辑${payee}`}
          onClick={() => setOpened({ what: 'form', entry })}
        >
          <PencilSimpleIcon aria-hidden />
        </Button>
      )}
      {may(remove) && (
        <Button
          type="button"
          variant="ghost"
          size="icon-sm"
          title="删除"
          aria-label={`删除${payee}`}
          onClick={() => setOpened({ what: 'removal', entry })}
        >
          <TrashIcon aria-hidden />
        </Button>
      )}
    </>
  )
}
