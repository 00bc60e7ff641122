/*
 * Puts an undecided account to the user: the offered accounts fill a choice, and confirming sends
 * the chosen id along with the question's own role and about. Once that write has succeeded, the
 * blocked act is repeated if the request brought a retry.
 */
import { useState } from 'react'
import { Choice } from '#client/ui/choice.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import type { BlockerEntry } from '#domain/blockers.ts'
import { accountsApi, type AccountQuestion as Question } from '#domain/bookkeeping/api.ts'
import type { BlockerRequest } from '../errors/blocker-slot.ts'
import { useWrite } from '../query/use-write.ts'

interface AccountQuestionProps {
  question: Question
  request: BlockerRequest
  entry: BlockerEntry
  close: () => void
}

/** Asks on which part of a divided account something stands. */
export function AccountQuestion({ question: { role, about, accounts }, request, entry, close }: AccountQuestionProps) {
  // The dialog is ready to confirm only once this differs from its initial value, so no account is
  // preselected.
  const [chosen, choose] = useState('')
  // Where there is no retry, this message is what tells the user to start the act again.
  const answering = useWrite(accountsApi.choose, {
    action: '选择科目',
    done: request.action ? `已记住，请再次${request.action}` : '已记住',
  })
  // A rejected write leaves here by its exception, so the act is never repeated without a stored
  // answer.
  const answer = async () => {
    await answering.mutateAsync({ body: { role, about, account_id: chosen } })
    request.retry?.()
  }
  return (
    <ConfirmDialog
      title={entry.title(request.action)}
      action="记住选择"
      variant="default"
      isReady={chosen !== ''}
      onConfirm={answer}
      onClose={close}
    >
      <div className="grid gap-3 text-left">
        <p>
          {request.message}。{entry.hint()}
        </p>
        <Choice
          label="明细科目"
          className="text-foreground"
          value={chosen}
          options={accounts.map(({ id, code, name }) => ({ value: id, label: `${code} ${name}` }))}
          onChange={choose}
        />
      </div>
    </ConfirmDialog>
  )
}
