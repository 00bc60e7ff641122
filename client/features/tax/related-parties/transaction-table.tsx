/*
 * Shows the first few controlled transactions, with their evidence and review state, and opens the
 * evidence dialog for one of them. The parties are passed in to turn ids into names. Table cells
 * and cards share the same helpers, so amount and evidence read alike in both. One piece of state,
 * the transaction being proven, decides whether the dialog is there.
 */
import { useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { formatFigure } from '#domain/money.ts'
import {
  type ControlledTransaction,
  controlledTransactionsApi,
  type RelatedParty,
} from '#domain/tax/related-parties/api.ts'
import { complianceStatusLabel } from '#domain/tax/related-parties/labels.ts'
import { RecordCard } from '../record-card.tsx'
import { EvidenceDialog } from './evidence-dialog.tsx'
import type { useControlledTransactions } from './records.ts'

/** Those without evidence come first. */
const shown = 5

/**
 * Puts the currency in front, since each transaction has its own and the amounts in a column may
 * differ in it.
 */
const amountOf = ({ transaction_currency, transaction_amount }: ControlledTransaction) =>
  `${transaction_currency} ${formatFigure(transaction_amount)}`

/**
 * Any status but 'missing' counts as linked. The evidence column repeats this test for its plain
 * text, so the two have to change together.
 */
const evidenceOf = ({ evidence_status }: ControlledTransaction) =>
  evidence_status === 'missing' ? <StateBadge>缺少证据</StateBadge> : '证据已关联'

/**
 * Built from the parties on each render, because the name of a party isn't part of the
 * transaction.
 */
const columnsWith = (parties: readonly RelatedParty[]): Column<ControlledTransaction>[] => [
  { title: '交易类别', value: ({ transaction_category }) => transaction_category },
  {
    title: '关联方',
    // A party that isn't in the list, perhaps because the list hasn't come, shows as a dash and
    // doesn't break the row.
    value: ({ related_party_id }) => parties.find(({ id }) => id === related_party_id)?.legal_name ?? '—',
    isQuiet: true,
    isWideOnly: true,
  },
  { title: '会计期间', value: ({ accounting_period }) => accounting_period, isQuiet: true, isWideOnly: true },
  {
    title: '原币金额',
    // The bare figure, such as 88000.00; what people see comes from show, with HKD before it.
    value: ({ transaction_amount }) => transaction_amount,
    show: amountOf,
    isAmount: true,
  },
  {
    title: '证据',
    value: ({ evidence_status }) => (evidence_status === 'missing' ? '缺少证据' : '证据已关联'),
    show: evidenceOf,
    isQuiet: true,
  },
  {
    title: '专业复核',
    value: ({ professional_review_status }) => complianceStatusLabel(professional_review_status),
    isQuiet: true,
  },
]

interface TransactionTableProps {
  transactions: ReturnType<typeof useControlledTransactions>
  parties: readonly RelatedParty[]
}

export function TransactionTable({ transactions, parties }: TransactionTableProps) {
  // Decides for rows and cards alike whether the action is offered.
  const canProve = usePermissions().may(controlledTransactionsApi.linkEvidence)
  // Null while the dialog is closed. It holds the transaction itself, so an open dialog keeps its
  // subject even if a refreshed list no longer has it among the first five.
  const [proving, setProving] = useState<ControlledTransaction | null>(null)
  const prove = (transaction: ControlledTransaction) => (
    <RowAction isNext onClick={() => setProving(transaction)}>
      关联证据
    </RowAction>
  )
  // The list is cut to five in the order it came in, without sorting here: of six transactions the
  // last is left out. Until the data has come the list stays undefined, which is not the same as
  // empty.
  return (
    <>
      <DataTable
        label="受控交易"
        what="受控交易"
        list={{ ...transactions, data: transactions.data?.controlled_transactions.slice(0, shown) }}
        columns={columnsWith(parties)}
        keyOf={({ id }) => id}
        actions={canProve ? prove : undefined}
        card={(transaction) => (
          <RecordCard
            title={transaction.transaction_category}
            aside={amountOf(transaction)}
            facts={
              <>
                {evidenceOf(transaction)} · {complianceStatusLabel(transaction.professional_review_status)} ·{' '}
                {transaction.accounting_period}
              </>
            }
            actions={canProve && prove(transaction)}
          />
        )}
        empty="尚未登记受控交易。"
      />
      {proving && <EvidenceDialog transaction={proving} onClose={() => setProving(null)} />}
    </>
  )
}
