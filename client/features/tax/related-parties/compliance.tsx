import { HandshakeIcon } from '@phosphor-icons/react/Handshake'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { ScalesIcon } from '@phosphor-icons/react/Scales'
import { type ReactNode, useState } from 'react'
import { useLocation } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { BusinessViewNotice } from '#client/features/workspaces/index.ts'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { dataTransfersApi } from '#domain/tax/data-transfers/api.ts'
import { controlledTransactionsApi, relatedPartiesApi } from '#domain/tax/related-parties/api.ts'
import { RetentionPolicyTexts } from '#domain/tax/related-parties/labels.ts'
import { resolveBusinessViewContext } from '#domain/workspaces/business-view.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { useDataTransfers } from '../data-transfers/records.ts'
import { RegisterTransferDialog } from '../data-transfers/register-dialog.tsx'
import { TransferTable } from '../data-transfers/transfer-table.tsx'
import { AcceptInvitationDialog } from './accept-invitation-dialog.tsx'
import { BalanceDialog } from './balance-dialog.tsx'
import { InvitationToken } from './invitation-token.tsx'
import { Fact, SectionLinks, sectionIn } from './overview.tsx'
import { PartyDialog } from './party-dialog.tsx'
import { PartyTable } from './party-table.tsx'
import { useControlledTransactions, useRelatedParties } from './records.ts'
import { TransactionDialog } from './transaction-dialog.tsx'
import { TransactionTable } from './transaction-table.tsx'

type Opened = 'party' | 'transaction' | 'transfer' | 'invitation' | 'balance'

/** What reviews of transfer prices and of data sent abroad ask for. */
export function Compliance({ company }: { company: Workspace }) {
  const { may } = usePermissions()
  const parameters = new URLSearchParams(useLocation().search)
  const section = sectionIn(parameters)
  const [opened, setOpened] = useState<Opened | null>(null)
  const [token, setToken] = useState('')
  const parties = useRelatedParties()
  const transactions = useControlledTransactions()
  const transfers = useDataTransfers()
  const { jurisdiction = 'CN', functional_currency } = company.jurisdiction_profile
  const context = resolveBusinessViewContext(parameters.get('context'), {
    jurisdiction,
    functionalCurrency: functional_currency,
    capabilityProfile: company.capability_profile,
  })
  const all = parties.data?.related_parties ?? []
  const active = all.filter(({ status }) => status === 'active')
  const evidence = transactions.data?.controlled_transactions.flatMap(({ evidence_links }) => evidence_links) ?? []
  const openLinkId = parties.data?.open_link_id ?? null

  const opening = (what: Opened) => ({ type: 'button' as const, onClick: () => setOpened(what) })
  const close = () => setOpened(null)
  return (
    <>
      {context?.status === 'unavailable' && <BusinessViewNotice context={context} />}
      <div className="flex flex-wrap items-center justify-between gap-x-6 gap-y-2">
        <SectionLinks current={section} context={context?.key} />
        <dl className="flex flex-wrap gap-x-5 gap-y-1 text-muted-foreground text-xs">
          <Fact label="主体保留策略" value={RetentionPolicyTexts[jurisdiction]} isEmphasised={section !== 'evidence'} />
          {parties.isOpen && (
            <Fact label="关联方" value={parties.data ? all.length : '…'} note="当前工作区内的关系记录" isEmphasised />
          )}
          {transactions.isOpen && (
            <Fact
              label="受控交易"
              value={transactions.data?.controlled_transactions.length ?? '…'}
              note="原币金额与定价依据快照"
              isEmphasised
            />
          )}
        </dl>
      </div>
      {token && may(relatedPartiesApi.invite) && <InvitationToken key={token} token={token} />}
      <Card variant={section === 'evidence' ? 'outlined' : 'default'}>
        <CardBar title="关联方与受控交易" note="一方主体的数据不会因关联而复制到另一工作区。">
          {may(relatedPartiesApi.accept) && (
            <Button variant="outline" {...opening('invitation')}>
              <HandshakeIcon aria-hidden />
              接受一次性邀请
            </Button>
          )}
          {may(relatedPartiesApi.submitBalance) && (
            <Button variant="outline" disabled={active.length === 0} {...opening('balance')}>
              <ScalesIcon aria-hidden />
              提交对账摘要
            </Button>
          )}
          {may(relatedPartiesApi.create) && (
            <Button {...opening('party')}>
              <PlusIcon aria-hidden />
              新增关联方
            </Button>
          )}
        </CardBar>
        {parties.isOpen ? (
          <PartyTable parties={parties} onInvited={setToken} />
        ) : (
          <Closed>没有查看关联方档案的权限。</Closed>
        )}
        <CardBar title="受控交易" className="border-t">
          {may(controlledTransactionsApi.create) && (
            <Button variant="outline" disabled={active.length === 0} {...opening('transaction')}>
              <PlusIcon aria-hidden />
              登记受控交易
            </Button>
          )}
        </CardBar>
        {transactions.isOpen ? (
          <TransactionTable transactions={transactions} parties={all} />
        ) : (
          <Closed>没有查看受控交易的权限。</Closed>
        )}
      </Card>
      <Card>
        <CardBar title="跨境传输台账" note="导出仅在独立复核与批准后生成摘要和审计哈希，不含附件。">
          {may(dataTransfersApi.create) && (
            <Button variant="outline" {...opening('transfer')}>
              <PlusIcon aria-hidden />
              登记跨境传输
            </Button>
          )}
        </CardBar>
        {transfers.isOpen ? (
          <TransferTable transfers={transfers} evidence={evidence} />
        ) : (
          <Closed>没有查看跨境传输台账的权限。</Closed>
        )}
      </Card>
      {context?.status === 'active' && <BusinessViewNotice context={context} />}
      <Alert>
        <AlertTitle>专业复核边界</AlertTitle>
        <AlertDescription>
          仅用于组织资料与专业复核，不判断独立交易价格、税收居民身份、豁免资格或政府申报结果。
        </AlertDescription>
      </Alert>
      {opened === 'party' && <PartyDialog onClose={close} />}
      {opened === 'transaction' && <TransactionDialog parties={active} onClose={close} />}
      {opened === 'invitation' && <AcceptInvitationDialog parties={active} onClose={close} />}
      {opened === 'balance' && <BalanceDialog parties={active} openLinkId={openLinkId} onClose={close} />}
      {opened === 'transfer' && <RegisterTransferDialog onClose={close} />}
    </>
  )
}

const Closed = ({ children }: { children: ReactNode }) => (
  <p className="px-card py-8 text-center text-muted-foreground text-sm">{children}</p>
)
