/*
 * Joins the typed entry, the accounts, the next number and the creation of a voucher to the form.
 * Saving checks the entry, drops blank lines and sends the rest. Success replaces the form with an
 * empty one and leads to the voucher list; without it, what was typed stays. If the accounts fail
 * to load, the form remains usable below the error, with no accounts to choose from.
 */
import { ArrowLeftIcon } from '@phosphor-icons/react/ArrowLeft'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { useToday } from '#client/core/today.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { useUnsavedChanges } from '#client/shell/tabs/unsaved-changes.ts'
import { Button } from '#client/ui/button.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { isBlankEntryLine, validateManualEntry } from '#domain/bookkeeping/vouchers.ts'
import { useAccounts } from './accounts.ts'
import { useCreateJournalEntry, useNextEntryNumber } from './journal-entries.ts'
import { useManualEntry } from './manual-entry.ts'
import { ManualEntryForm } from './manual-entry-form.tsx'

/** The page stays open behind the others, so each saved voucher makes room for an empty one. */
export default function NewVoucherPage() {
  // Used as the key: going from 0 to 1 makes React discard NewVoucher with all its state and mount
  // a fresh one.
  const [saved, setSaved] = useState(0)
  return <NewVoucher key={saved} onSaved={() => setSaved(saved + 1)} />
}

function NewVoucher({ onSaved }: { onSaved: () => void }) {
  const navigate = useNavigate()
  const { currentWorkspace } = useWorkspace()
  const { entry, isTouched, ...change } = useManualEntry(useToday())
  const accounts = useAccounts()
  // Follows the typed date, so another date asks again. The number is for display; the voucher
  // sent below doesn't carry it.
  const nextNumber = useNextEntryNumber(entry.date)
  const creation = useCreateJournalEntry()
  // A changed date alone doesn't count as unsaved, since isTouched looks at the description and
  // the lines.
  useUnsavedChanges(isTouched)

  const save = () => {
    // Shows the first problem alone; a further one appears at the next attempt.
    const [problem] = validateManualEntry(entry.description, entry.lines)
    if (problem) return toast(problem.message, { variant: 'error' })
    // With three lines of which one is blank, two are sent. Amounts go out as the text that was
    // typed.
    const lines = entry.lines
      .filter((line) => !isBlankEntryLine(line))
      .map((line) => ({
        account_id: line.account_id,
        debit: line.debit_amount,
        credit: line.credit_amount,
        description: line.description,
      }))
    const voucher = { date: entry.date, description: entry.description, lines }
    creation.mutate(voucher, {
      onSuccess: (draft) => {
        onSaved()
        // A queued draft leads to the plain list, any other to the list with its id in the
        // address. Replacing the history entry keeps the back button from returning to the form.
        void navigate(draft.isQueued ? '/journal-entries' : `/journal-entries?id=${draft.voucher.id}`, {
          replace: true,
        })
      },
    })
  }

  return (
    <PageContainer className="grid gap-4">
      <header className="flex items-center gap-3">
        <Button
          type="button"
          variant="ghost"
          size="icon"
          aria-label="返回凭证管理"
          onClick={() => void navigate('/journal-entries')}
        >
          <ArrowLeftIcon aria-hidden />
        </Button>
        <div>
          <p className="text-muted-foreground text-xs">人工记账</p>
          <h1 className="font-semibold text-xl tracking-tight">新建凭证</h1>
          <p className="text-muted-foreground text-sm">手工录入凭证信息，保存为草稿后进入凭证管理。</p>
        </div>
      </header>
      {accounts.isError && (
        <ErrorState
          variant="inline"
          title="会计科目加载失败"
          error={accounts.error}
          onRetry={() => void accounts.refetch()}
        />
      )}
      <ManualEntryForm
        entryNumber={nextNumber.data ?? null}
        entry={entry}
        accounts={accounts.data ?? []}
        functionalCurrency={currentWorkspace?.jurisdiction_profile.functional_currency}
        isSaving={creation.isPending}
        onEntryDateChange={change.setDate}
        onDescriptionChange={change.setDescription}
        onAddLine={change.addLine}
        onRemoveLine={change.removeLine}
        onUpdateLine={change.updateLine}
        onSave={save}
        onCancel={() => void navigate('/journal-entries')}
      />
    </PageContainer>
  )
}
