/*
 * Gathers the reads and writes for related parties, controlled transactions and their evidence, so
 * that the dialogs and tables needn't know about endpoints or messages. Each write names the lists
 * it makes stale, and those are refreshed for whoever shows them. What a caller must handle
 * itself, such as an invitation's token, is passed to its callback.
 */
import { showWarning } from '#client/core/errors/report.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import {
  type BalanceComparison,
  controlledTransactionsApi,
  relatedPartiesApi,
} from '#domain/tax/related-parties/api.ts'
import type { EvidenceType } from '#domain/tax/related-parties/labels.ts'

/**
 * The same names under which the two lists are read below. They must stay equal, or a write would
 * no longer refresh its list.
 */
const parties = ['related-parties']
const transactions = ['controlled-transactions']

export function useRelatedParties() {
  const { may } = usePermissions()
  // Without the right no request is sent. isOpen lets the caller tell a forbidden list from one
  // that is still loading.
  const isOpen = may(relatedPartiesApi.list)
  return { isOpen, ...useRead('related-parties', relatedPartiesApi.list, {}, { enabled: isOpen }) }
}

export function useControlledTransactions() {
  const { may } = usePermissions()
  const isOpen = may(controlledTransactionsApi.list)
  return { isOpen, ...useRead('controlled-transactions', controlledTransactionsApi.list, {}, { enabled: isOpen }) }
}

export const useAddParty = () =>
  useWrite(relatedPartiesApi.create, { action: '保存关联方', done: '关联方已保存', refreshes: parties })

export const useAddTransaction = () =>
  useWrite(controlledTransactionsApi.create, {
    action: '保存受控交易',
    done: '受控交易已登记',
    refreshes: transactions,
  })

/** What can be chosen as evidence. */
export const useEvidenceRecords = (source_type: EvidenceType, q: string) =>
  useRead('evidence-records', controlledTransactionsApi.evidenceRecords, { query: { source_type, q } })

/**
 * The transactions carry evidence_status, so they are read again once evidence is linked.
 */
export const useLinkEvidence = () =>
  useWrite(controlledTransactionsApi.linkEvidence, {
    action: '关联证据',
    done: '证据已关联',
    refreshes: transactions,
  })

/**
 * Has no done text and refreshes nothing: the token handed to onInvited is the whole result.
 */
export const useInvite = (onInvited: (token: string) => void) =>
  useWrite(relatedPartiesApi.invite, {
    action: '生成互认邀请',
    onDone: ({ invite_token }) => onInvited(invite_token),
  })

export const useAcceptInvitation = () =>
  useWrite(relatedPartiesApi.accept, {
    action: '接受邀请',
    done: '已接受邀请',
    more: '提交对账摘要时会自动填入关联邀请编号',
    refreshes: parties,
  })

/**
 * Leaving out 'different' by type means that a further kind of comparison won't compile until it
 * gets its texts here.
 */
const outcomes: Record<Exclude<BalanceComparison, 'different'>, [text: string, more: string]> = {
  missing: ['对账摘要已提交，对方尚未提交', '对方提交同一报表日和币种的摘要后，再次提交即可得到比较结果'],
  equal: ['对账一致', '双方提交的期末余额和摘要指纹相同'],
}

/** Tells how the two sides compare, which is all that either learns of the other. */
export const useSubmitBalance = () =>
  useWrite(relatedPartiesApi.submitBalance, {
    action: '提交对账摘要',
    // A mismatch gives no text here, since onDone reports it as a warning; 'equal' gives "对账一致".
    done: ({ comparison }) => (comparison === 'different' ? undefined : outcomes[comparison][0]),
    more: ({ comparison }) => (comparison === 'different' ? undefined : outcomes[comparison][1]),
    onDone: ({ comparison }) => {
      if (comparison !== 'different') return
      showWarning('对账不一致', { description: '双方的期末余额或摘要指纹不同，请与对方核对后重新提交' })
    },
    refreshes: parties,
  })
