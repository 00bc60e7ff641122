import { type ReactNode, useState } from 'react'
import { useWork } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { AccountPicker, useAccounts } from '#client/features/bookkeeping/index.ts'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { businessVatInvoicesApi, type NewSupplier, type SupplierAccounts } from '#domain/banking/invoices/api.ts'
import { isBought } from '#domain/bookkeeping/chart-roles.ts'
import { formatAmount } from '#domain/money.ts'

interface Asked {
  start: () => void
  isPending: boolean
  /** To be drawn beside the button. */
  question: ReactNode
}

/** Books invoices once somebody has told what the company buys from suppliers that it hasn't known. */
export function useAskedBooking(ids: string[], book: (accounts: SupplierAccounts) => Promise<unknown>): Asked {
  const [suppliers, ask] = useState<readonly NewSupplier[]>([])
  const looking = useWork(() => call(businessVatInvoicesApi.newSuppliers, { body: { invoice_ids: ids } }), {
    action: '生成凭证',
    onDone: (found) => {
      if (found.suppliers.length > 0) ask(found.suppliers)
      // Whoever has begun it tells of its end.
      else book([]).catch(() => undefined)
    },
  })
  return {
    start: () => looking.mutate(),
    isPending: looking.isPending,
    question: suppliers.length > 0 && <SupplierQuestion suppliers={suppliers} book={book} onClose={() => ask([])} />,
  }
}

interface SupplierQuestionProps {
  suppliers: readonly NewSupplier[]
  book: (accounts: SupplierAccounts) => Promise<unknown>
  onClose: () => void
}

function SupplierQuestion({ suppliers, book, onClose }: SupplierQuestionProps) {
  const offered = useAccounts().data?.filter(({ code, balance_direction: direction }) => isBought({ code, direction }))
  const [chosen, choose] = useState(
    () => new Map(suppliers.map(({ seller_name, account_id }) => [seller_name, account_id ?? ''])),
  )
  const open = suppliers.filter(({ seller_name }) => !chosen.get(seller_name))
  const setAll = (names: readonly NewSupplier[], id: string) =>
    choose(new Map([...chosen, ...names.map(({ seller_name }) => [seller_name, id] as const)]))
  const answer = () => book([...chosen].map(([seller_name, account_id]) => ({ seller_name, account_id })))
  return (
    <ConfirmDialog
      title={
        suppliers.length === 1 ? '这家供应商的采购记入哪个科目？' : `${suppliers.length} 家新供应商的采购记入哪个科目？`
      }
      action="生成凭证"
      busy="生成中..."
      variant="default"
      isReady={open.length === 0}
      onConfirm={answer}
      onClose={onClose}
    >
      <div className="grid gap-3 text-left">
        <p>选择会被记住，以后不再询问。商品和原材料请选择存货科目，自用物品和服务请选择费用科目。</p>
        {suppliers.length > 1 && open.length > 1 && (
          <AccountPicker
            aria-label="未选择的供应商"
            placeholder={`为未选择的 ${open.length} 家统一选择`}
            accounts={offered}
            value=""
            onChange={(id) => setAll(open, id)}
          />
        )}
        <ul className="grid max-h-[50dvh] gap-3 overflow-y-auto p-0.5">
          {suppliers.map((supplier) => (
            <li key={supplier.seller_name} className="grid items-center gap-x-3 gap-y-1 text-foreground sm:grid-cols-2">
              <span className="min-w-0">
                <span className="block truncate" title={supplier.seller_name}>
                  {supplier.seller_name}
                </span>
                <span className="text-muted-foreground text-xs tabular-nums">
                  {supplier.invoices} 张，共 {formatAmount(supplier.amount)}
                </span>
              </span>
              <AccountPicker
                aria-label={`${supplier.seller_name}的科目`}
                accounts={offered}
                value={chosen.get(supplier.seller_name) ?? ''}
                onChange={(id) => setAll([supplier], id)}
              />
            </li>
          ))}
        </ul>
      </div>
    </ConfirmDialog>
  )
}
