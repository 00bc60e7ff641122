/*
 * Shows what one answer of the agent has produced beside its text: the panel of its run, then a
 * component for each card that buildResultCards finds in the message. ResultCard picks the
 * component by kind and hands over the whole list, because a draft, a plan and a form for missing
 * facts may ask for the same things and must not all do so. Draft, Plan and SlotForm read the open
 * conversation from the agent state, so what they offer depends on whether their answer is still
 * the newest, what the user is permitted to do and whether an answer is on its way.
 */
import { memo, type ReactNode, useState } from 'react'
import { useNavigate } from 'react-router'
import { useToday } from '#client/core/today.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { useInitializeYearPeriods } from '#client/features/period/index.ts'
import { hasPage } from '#client/shell/pages.ts'
import { agentChatApi } from '#domain/agent/api.ts'
import { hasRunProgressDetail } from '#domain/agent/conversations/progress.ts'
import type { AgentMessage, AgentSurface } from '#domain/agent/conversations/records.ts'
import type { ActionPlan } from '#domain/agent/plans/plans.ts'
import { BuiltInRules } from '#domain/ai/labels.ts'
import { businessVatInvoicesApi } from '#domain/banking/invoices/api.ts'
import { yearOf } from '#domain/dates.ts'
import { mainlandWorkspaceId } from '#domain/jurisdictions/index.ts'
import { accountingPeriodsApi } from '#domain/period/api.ts'
import { ActionPlanCard } from '../plans/action-plan-card.tsx'
import { cancelActionPlan, confirmActionPlan, saveDraftEdits } from '../plans/decide-plan.ts'
import { confirmBookkeepingDraftSession, validateBookkeepingDraftSession } from '../plans/validate-drafts.ts'
import { agentState, useAgentState } from '../state/state.ts'
import { BookkeepingSlotForm } from './bookkeeping-slot-form.tsx'
import {
  type AgentResultCard,
  buildResultCards,
  type VoucherDraftCardData,
  voucherDraftOf,
} from './build-result-cards.ts'
import { ContractReviewCard } from './contract-review-card.tsx'
import { requestVoucherCompletion, submitSlotValues } from './follow-ups.ts'
import { isForOneVoucher, papersOf, withPresentDraft } from './present-draft.ts'
import { QueryCard } from './query-card.tsx'
import { Sources } from './references.tsx'
import { RunPanel } from './run-panel.tsx'
import { useDraftOf, useIsNewest, useIsReplaced } from './use-answer.ts'
import { ReplacedDraft, VoucherDraftCard } from './voucher-draft-card.tsx'
import { VoucherDraftFillDialog } from './voucher-draft-fill-dialog.tsx'

interface ResultCardsProps {
  message: AgentMessage
  /** The place from which its forms send their questions. */
  surface?: AgentSurface
  /** Shows all lines of the draft and why they are so. */
  onInspectVoucher?: (message: AgentMessage) => void
  /** Shows the whole report of a contract's review. */
  onInspectContract?: (message: AgentMessage) => void
}

/** What an answer has produced beside its text. The cards act on the open conversation by themselves. */
export const ResultCards = memo(function ResultCards({ message, ...on }: ResultCardsProps) {
  // The component is memoized, so a parent that passes new handler functions on each render makes
  // the cards be built again each time.
  const cards = buildResultCards(message, useBookCurrency())
  // A run counts as soon as the message has a context mode, even with no events worth showing.
  // RunPanel checks for much the same by itself.
  const hasRun = message.context_mode !== undefined || hasRunProgressDetail(message.structured_events)
  // Without this, an answer of plain text would carry an empty group that assistive technology
  // still announces.
  if (cards.length === 0 && !hasRun) return null
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for controls
    <div role="group" aria-label="Agent 结果" className="grid min-w-0 grid-cols-1 gap-2">
      {hasRun && <RunPanel message={message} />}
      {cards.map((card) => (
        <ResultCard key={card.id} card={card} cards={cards} message={message} {...on} />
      ))}
    </div>
  )
})

interface ResultCardProps extends ResultCardsProps {
  card: AgentResultCard
  /**
   * All cards of the same answer, since a plan or a form is left out depending on which other
   * cards stand beside it.
   */
  cards: readonly AgentResultCard[]
}

/**
 * The default surface is filled in here, which is why Draft and SlotForm can require one.
 */
function ResultCard({ card, cards, message, surface = 'workspace', ...on }: ResultCardProps) {
  switch (card.kind) {
    case 'voucher_draft':
      return <Draft card={card} message={message} surface={surface} hasSlotForm={asksMore(cards)} {...on} />
    // Takes the plan from the message and not from the card. A plan for one voucher is left out
    // here when the answer also has a draft card, as Draft passes it on through renderPlan.
    case 'action_plan':
      // The card of a single voucher holds its plan.
      return message.actionPlan && !(isForOneVoucher(message.actionPlan) && hasDraft(cards)) ? (
        <Plan plan={message.actionPlan} />
      ) : null
    // Uses the same test that gives Draft its hasSlotForm, so the separate form and the fields in
    // the draft card do not ask for the same facts twice.
    case 'bookkeeping_slot_form':
      return asksMore(cards) ? <SlotForm card={card} message={message} surface={surface} /> : null
    case 'contract_review':
      return (
        <ContractReviewCard
          card={card}
          isByRules={message.intent === BuiltInRules}
          onInspect={on.onInspectContract && (() => on.onInspectContract?.(message))}
        />
      )
    case 'legal_sources':
      return <Sources sources={card.sources} diagnosticId={card.diagnosticId} />
    case 'query_result':
      return <QueryCard card={card} />
  }
}

const hasDraft = (cards: readonly AgentResultCard[]): boolean => cards.some(({ kind }) => kind === 'voucher_draft')

/**
 * Names as the slot form spells them. They match the three facts that the draft card can ask for
 * itself: entryDate, description and attachmentCount.
 */
const inDraftCard = ['entry_date', 'description', 'attachment_count']

/** One form is enough for an answer: the draft's own, as long as nothing else is asked for. */
function asksMore(cards: readonly AgentResultCard[]): boolean {
  // With a form for entry_date and description, a draft of one voucher gives false and a draft of
  // two gives true. One more field outside inDraftCard gives true for a single voucher as well. An
  // answer without a draft has an undefined count, which is not 1, so its form is shown.
  const draft = cards.find((card) => card.kind === 'voucher_draft')
  const form = cards.find((card) => card.kind === 'bookkeeping_slot_form')
  if (!form) return false
  return draft?.voucherCount !== 1 || form.fields.some(({ name }) => !inDraftCard.includes(name))
}

interface DraftProps extends ResultCardsProps {
  card: VoucherDraftCardData
  surface: AgentSurface
  hasSlotForm: boolean
}

function Draft({ card, message, surface, hasSlotForm, onInspectVoucher }: DraftProps) {
  // All hooks stand above the early returns below, because React needs them called in the same
  // order on each render.
  const { may } = usePermissions()
  const navigate = useNavigate()
  const isNewest = useIsNewest(message)
  const isBusy = useAgentState((state) => state.isLoading)
  // Undefined unless this is the active draft, this message is the last one that refers to it and
  // the conversation is not closed. The dialog and the button that opens it depend on it.
  const draft = useDraftOf(message)
  const currency = useBookCurrency()
  const isReplaced = useIsReplaced(message)
  const [isOpen, setOpen] = useState(false)
  const { actionPlan: plan } = message
  const isMainland = mainlandWorkspaceId(useWorkspace().currentWorkspace) !== undefined
  // The plan's own card tells the outcome.
  if (plan?.status === 'completed' && !draft?.entries.some(({ entryNumber }) => !entryNumber)) return null
  // Stays undefined without a handler, and the cards then leave out the button for details.
  const inspect = onInspectVoucher && (() => onInspectVoucher(message))
  // Comes after the test for a completed plan, so an answer that is both booked and replaced shows
  // nothing here instead of a reduced card.
  if (isReplaced) return <ReplacedDraft card={card} onInspect={inspect} />
  // The message keeps the draft as it was when the answer came. Laying the present session over it
  // makes the card show later edits.
  const presentMessage = withPresentDraft(message, draft)
  // Falls back to the card as first built when the present draft yields none. Date, description
  // and attachment count also form the key of VoucherDraftCard below: a change to one of them
  // mounts the card anew, which resets the form values it holds in its own state.
  const present = voucherDraftOf(presentMessage, currency) ?? card
  // Needs the newest answer of an open conversation, a mainland workspace, an existing page and
  // the permission to create invoices. If one is lacking, the handler is undefined and the button
  // is absent.
  const canAddInvoice = isNewest && isMainland && hasPage('/invoices/new') && may(businessVatInvoicesApi.create)
  // With a separate slot form the card does not take facts itself, so that there is one place to
  // send them from.
  const canComplete = isNewest && !hasSlotForm && may(agentChatApi.stream)
  return (
    <>
      <VoucherDraftCard
        key={JSON.stringify([present.entryDate, present.description, present.attachmentCount])}
        card={{ ...present, attachments: papersOf(presentMessage, agentState().messages) }}
        isBusy={isBusy}
        isByRules={message.intent === BuiltInRules}
        hasPendingActionPlan={plan?.status === 'pending'}
        hasSlotForm={hasSlotForm}
        renderPlan={isForOneVoucher(plan) ? (acts) => <Plan plan={plan} besides={acts} /> : undefined}
        onInspect={inspect}
        onCompleteInformation={canComplete ? (values) => void requestVoucherCompletion(surface, values) : undefined}
        onOpenWorkspace={draft && (() => setOpen(true))}
        onOpenInvoiceEntry={canAddInvoice ? () => void navigate('/invoices/new') : undefined}
      />
      {draft && (
        <VoucherDraftFillDialog
          open={isOpen}
          session={draft}
          isByRules={message.intent === BuiltInRules}
          onOpenChange={setOpen}
          onSessionChange={saveDraftEdits}
          onValidate={validateBookkeepingDraftSession}
          onConfirm={confirmBookkeepingDraftSession}
        />
      )}
    </>
  )
}

/**
 * Used both as a card of its own and inside the draft card. In the second case besides carries
 * that card's quiet actions, so they share a row of the plan's choosing.
 */
function Plan({ plan, besides }: { plan: ActionPlan; besides?: ReactNode }) {
  const { may } = usePermissions()
  const { currentWorkspace: company } = useWorkspace()
  const thisYear = yearOf(useToday())
  // Compares ids, so deciding on one plan does not make the other plans in the conversation look
  // busy.
  const isDeciding = useAgentState((state) => state.pendingActionPlanId === plan.id)
  const { mutate } = useInitializeYearPeriods()
  // The year arrives as text or not at all: '2025' becomes 2025, and without one the year of today
  // is used. Nothing is sent while no workspace is chosen.
  const initialize = (year?: string) => {
    if (!company) return
    mutate({ workspaceId: company.id, year: Number(year ?? thisYear), taxpayerType: company.taxpayer_type })
  }
  // The handler for periods is spread in only with the permission to create a year. Otherwise the
  // property is missing altogether, as spreading false adds nothing.
  return (
    <ActionPlanCard
      actionPlan={plan}
      besides={besides}
      isPending={isDeciding}
      onConfirm={confirmActionPlan}
      onCancel={cancelActionPlan}
      {...(may(accountingPeriodsApi.createYear) && { onInitializePeriod: initialize })}
    />
  )
}

interface SlotFormProps {
  card: Extract<AgentResultCard, { kind: 'bookkeeping_slot_form' }>
  message: AgentMessage
  surface: AgentSurface
}

function SlotForm({ card, message, surface }: SlotFormProps) {
  const { may } = usePermissions()
  const isNewest = useIsNewest(message)
  const isBusy = useAgentState((state) => state.isLoading)
  // The form is removed and not just disabled, since an older question must not be answered a
  // second time.
  if (!isNewest || !may(agentChatApi.stream)) return null
  return (
    <BookkeepingSlotForm
      fields={card.fields}
      // The question itself is the answer's text, which stands above.
      prompt={card.prompt === message.content ? '' : card.prompt}
      isBusy={isBusy}
      onSubmit={(values) => void submitSlotValues(surface, values)}
    />
  )
}
