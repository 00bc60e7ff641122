/*
 * Shows which accounts an import would have to open, in the order it is handed them. It only
 * displays: the button that agrees to the opening sits in the form that renders it. Each account
 * is known by its code, both as the row's key and in the phone card, so the codes have to be
 * distinct.
 */
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { Card } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { listed } from '#client/ui/list-state.tsx'
import { labelOfType } from '#domain/bookkeeping/accounts.ts'
import type { NewAccountOfFile } from '#domain/ledgers/new-accounts.ts'

const columns: Column<NewAccountOfFile>[] = [
  { title: '科目编码', value: ({ code }) => code, isQuiet: true, width: 'w-28' },
  { title: '科目名称', isRowName: true, value: ({ name }) => name },
  { title: '上级科目', value: ({ parent }) => parent ?? '一级科目' },
  {
    title: '类型',
    // Type and side share one cell: an asset account with 'debit' ends in "· 借", and every value
    // other than 'debit' reads as 贷.
    value: ({ account_type, balance_direction }) =>
      `${labelOfType(account_type)} · ${balance_direction === 'debit' ? '借' : '贷'}`,
    width: 'w-32',
  },
]

/** What an import would open, to be looked through before anything is created. */
export const NewAccounts = ({ accounts }: { accounts: readonly NewAccountOfFile[] }) => (
  <section className="grid grid-cols-1 gap-2">
    <Alert>
      <WarningIcon aria-hidden className="text-warning" />
      <AlertTitle>文件中有 {accounts.length} 个科目尚未设置</AlertTitle>
      <AlertDescription>
        核对编码、名称和上级科目后一并创建；有误时请先更正文件。某科目的第一个下级科目会承接其已有的分录。
      </AlertDescription>
    </Alert>
    <Card className="max-h-96 overflow-y-auto">
      <DataTable
        label="待创建的科目"
        list={listed(accounts)}
        columns={columns}
        card={({ code, name, parent }) => (
          <>
            <p>
              {code} {name}
            </p>
            <p className="text-muted-foreground text-xs">上级科目：{parent ?? '无'}</p>
          </>
        )}
        keyOf={({ code }) => code}
        empty=""
      />
    </Card>
  </section>
)
