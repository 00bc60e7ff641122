/*
 * Lists the related parties and lets a permitted member create an invitation for one of them. The
 * same invite action serves table rows and cards, and both read a single mutation, so a request
 * under way shows in either. The token that comes back goes straight to onInvited; the table
 * doesn't keep it.
 */
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
import { type RelatedParty, relatedPartiesApi } from '#domain/tax/related-parties/api.ts'
import { complianceStatusLabel } from '#domain/tax/related-parties/labels.ts'
import { RecordCard } from '../record-card.tsx'
import { useInvite, type useRelatedParties } from './records.ts'

/**
 * Shared by the table's column and the card, so both word it alike, for example "HK · 共同控制".
 */
const homeAndRelation = ({ jurisdiction_code, relationship_type }: RelatedParty) =>
  `${jurisdiction_code} · ${relationship_type}`

const columns: Column<RelatedParty>[] = [
  { title: '法定名称', value: ({ legal_name }) => legal_name },
  {
    title: '辖区与关系',
    value: homeAndRelation,
    isQuiet: true,
  },
  { title: '互认', value: ({ link_id }) => (link_id ? '已互认' : '—'), isQuiet: true },
  {
    title: '状态',
    // The plain text of the cell; show draws the same words, with a badge for whatever isn't
    // active so that exceptions stand out.
    value: ({ status }) => complianceStatusLabel(status),
    show: ({ status }) =>
      status === 'active' ? complianceStatusLabel(status) : <ToneBadge>{complianceStatusLabel(status)}</ToneBadge>,
    isQuiet: true,
  },
]

interface PartyTableProps {
  parties: ReturnType<typeof useRelatedParties>
  onInvited: (token: string) => void
}

export function PartyTable({ parties, onInvited }: PartyTableProps) {
  // Without this right neither the rows nor the cards get the action, rather than a disabled one.
  const canInvite = usePermissions().may(relatedPartiesApi.invite)
  const inviting = useInvite(onInvited)
  // Only an active party can be invited. The pending check goes by id, so one party's request
  // doesn't block the buttons of the others. The invitation is asked for with a life of seven
  // days.
  const invite = ({ id, status }: RelatedParty) => (
    <RowAction
      isNext
      disabled={status !== 'active' || inviting.isPendingOn(id)}
      onClick={() => inviting.mutate({ params: { id }, body: { expires_in_days: 7 } })}
    >
      {inviting.isPendingOn(id) && <LoadingIndicator label="正在生成" />}
      生成互认邀请
    </RowAction>
  )
  return (
    <DataTable
      label="关联方"
      what="关联方"
      list={{ ...parties, data: parties.data?.related_parties }}
      columns={columns}
      keyOf={({ id }) => id}
      actionsWidth="w-36"
      actions={canInvite ? invite : undefined}
      card={(party) => (
        <RecordCard
          title={party.legal_name}
          aside={party.link_id && <ToneBadge>已互认</ToneBadge>}
          facts={`${homeAndRelation(party)} · ${complianceStatusLabel(party.status)}`}
          actions={canInvite && invite(party)}
        />
      )}
      empty="尚未建立关联方关系。"
    />
  )
}
