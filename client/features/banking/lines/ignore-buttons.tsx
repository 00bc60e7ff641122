import { useState } from 'react'
import { bankFamilies, invoiceFamilies } from '#client/core/books.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { type BankTransaction, bankTransactionsApi } from '#domain/banking/lines/api.ts'

const refreshes = [...bankFamilies, ...invoiceFamilies]

const acts = {
  ignored: {
    line: '忽略这笔',
    import: '忽略整次导入',
    done: '已忽略',
    question: '忽略与这笔流水一起导入的全部流水？',
    advice:
      '用于导错账户的对账单。这些流水不再计入账户余额和对账，之后可以在流水详情中恢复；已匹配凭证的流水保持不变。',
  },
  unmatched: {
    line: '恢复这笔',
    import: '恢复整次导入',
    done: '已恢复',
    question: '恢复与这笔流水一起忽略的全部流水？',
    advice: '这些流水重新计入账户余额，并等待匹配。',
  },
} as const

interface IgnoreButtonsProps {
  line: BankTransaction
  onDone: () => void
}

/** A line that doesn't belong to the account counts nowhere, nor does the whole bank statement that brought it. */
export function IgnoreButtons({ line: { id, status }, onDone }: IgnoreButtonsProps) {
  const { may } = usePermissions()
  const [isAsking, setAsking] = useState(false)
  const wanted: keyof typeof acts = status === 'ignored' ? 'unmatched' : 'ignored'
  const words = acts[wanted]
  const one = useWrite(bankTransactionsApi.update, {
    action: `${words.line}流水`,
    done: `流水${words.done}`,
    refreshes,
  })
  const all = useWrite(bankTransactionsApi.updateImport, {
    action: words.import,
    done: ({ changed }) => `${words.done} ${changed} 笔流水`,
    more: ({ matched }) =>
      wanted === 'ignored' && matched > 0 ? `另有 ${matched} 笔已匹配凭证，需要时请先取消匹配` : undefined,
    refreshes,
  })
  if (!may(bankTransactionsApi.update) || (status !== 'unmatched' && status !== 'ignored')) return null
  const given = { params: { id }, body: { status: wanted } }
  return (
    <div className="flex flex-wrap gap-2">
      <Button
        type="button"
        size="sm"
        variant="outline"
        disabled={one.isPending}
        onClick={() => one.mutate(given, { onSuccess: onDone })}
      >
        {words.line}
      </Button>
      <Button type="button" size="sm" variant="outline" onClick={() => setAsking(true)}>
        {words.import}
      </Button>
      {isAsking && (
        <ConfirmDialog
          title={words.question}
          action={words.import}
          variant={wanted === 'ignored' ? 'destructive' : 'default'}
          onConfirm={() => all.mutateAsync(given).then(onDone)}
          onClose={() => setAsking(false)}
        >
          {words.advice}
        </ConfirmDialog>
      )}
    </div>
  )
}
