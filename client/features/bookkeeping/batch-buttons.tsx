import { useState } from 'react'
import { bookFamilies } from '#client/core/books.ts'
import { forAll, tellTally } from '#client/core/query/for-all.ts'
import { call } from '#client/core/request/call.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import type { JournalEntry } from '#domain/bookkeeping/api.ts'
import { mayTake } from './voucher-actions.ts'
import { type PlainStep, plainSteps } from './vouchers.ts'

const batches: { step: Exclude<PlainStep, 'unpost'>; word: string }[] = [
  { step: 'submit', word: '提交审核' },
  { step: 'approve', word: '审核' },
  { step: 'post', word: '过账' },
]

interface Batch {
  step: PlainStep
  done: number
  all: number
}

export interface BatchButtonsProps {
  selected: JournalEntry[]
  /** Hears of each voucher as it stands after the step. */
  onTaken: (voucher: JournalEntry) => void
}

/**
 * What can be done with the ticked vouchers, each with the number that it would reach, and how far it has come. They stay
 * ticked for the next step.
 */
export function BatchButtons({ selected, onTaken }: BatchButtonsProps) {
  const permissions = usePermissions()
  const [running, setRunning] = useState<Batch | null>(null)
  const run = async (step: PlainStep, word: string, vouchers: JournalEntry[]) => {
    const tell = (done: number) => setRunning({ step, done, all: vouchers.length })
    tell(0)
    const { endpoint, action } = plainSteps[step]
    const tally = await forAll(vouchers, ({ id }) => call(endpoint, { params: { id } }).then(onTaken), {
      action,
      nameOf: ({ entry_number }) => entry_number,
      refreshes: bookFamilies,
      onProgress: tell,
    })
    setRunning(null)
    tellTally(`批量${word}`, tally)
  }
  return batches.map(({ step, word }) => {
    const vouchers = selected.filter((voucher) => mayTake(step, permissions, voucher))
    const isThis = running?.step === step
    return (
      <Button
        key={step}
        type="button"
        size="sm"
        variant="outline"
        className="tabular-nums max-md:flex-auto"
        disabled={running !== null || vouchers.length === 0}
        onClick={() => void run(step, word, vouchers)}
      >
        {isThis ? `正在${word} ${running.done}/${running.all}` : `批量${word} (${vouchers.length})`}
      </Button>
    )
  })
}
