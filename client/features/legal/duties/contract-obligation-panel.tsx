import { type ReactNode, useState } from 'react'
import { Link } from 'react-router'
import { AttachmentLink } from '#client/core/attachments/attachment-link.tsx'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
import { type ContractObligation, type EvidenceLink, EvidenceTypeLabels } from '#domain/legal/contracts/obligations.ts'
import { evidenceApi } from '#domain/legal/duties/api.ts'
import { provesAmount } from '#domain/legal/duties/duty.ts'
import { type EvidenceCandidate, obligationWarning } from '#domain/legal/duties/evidence.ts'
import { formatAmount } from '#domain/money.ts'
import { labelOf } from '#domain/options.ts'
import { readContractAnew, useEvidenceCandidates } from './evidence-actions.ts'
import { AdjustmentDialog, AllocationDialog, RevocationDialog } from './evidence-dialogs.tsx'

type Opened =
  { what: 'allocation'; candidate: EvidenceCandidate } | { what: 'adjustment' | 'revocation'; link: EvidenceLink }

const typeLabel = (type: string): string => labelOf(EvidenceTypeLabels, type)
const money = (amount: string | null | undefined, currency = 'CNY') => (amount ? formatAmount(amount, currency) : '—')

interface ContractObligationPanelProps {
  contractId: string
  obligation: ContractObligation
}

/** What proves a payment, and what could. Shown only while it is open, so that a long plan doesn't ask for everything. */
export function ContractObligationPanel({ contractId, obligation }: ContractObligationPanelProps) {
  const mayReview = usePermissions().may(evidenceApi.candidates)
  const [opened, setOpened] = useState<Opened>()
  const [isWaiting, setWaiting] = useState(false)
  const close = () => setOpened(undefined)
  const dialog = {
    duty: obligation,
    onClose: close,
    onDone: () => {
      setWaiting(true)
      void readContractAnew().finally(() => setWaiting(false))
    },
  }
  const links = obligation.evidence_links.filter(({ status }) => status === 'confirmed')
  return (
    <div className="grid gap-3">
      <Lacking risk={obligation.risk} />
      {isWaiting && (
        <p role="status" className="flex items-center gap-2 text-muted-foreground text-xs">
          <LoadingIndicator label="正在刷新" />
          操作已完成，正在等待服务器刷新履约与风险状态…
        </p>
      )}
      {mayReview && obligation.status === 'pending' && (
        <Section title="可用证据建议">
          <Candidates
            contractId={contractId}
            obligation={obligation}
            onAllocate={(candidate) => setOpened({ what: 'allocation', candidate })}
          />
        </Section>
      )}
      {links.length > 0 && (
        <Section title="已关联证据">
          <Rows>
            {links.map((link) => (
              <EvidenceRow
                key={link.id}
                type={link.evidence_type}
                name={link.name}
                url={link.source_url}
                note={link.counterparty}
                amount={link.allocated_amount && money(link.allocated_amount, link.currency)}
              >
                {mayReview && link.allocated_amount !== null && provesAmount(link.evidence_type) && (
                  <RowAction onClick={() => setOpened({ what: 'adjustment', link })}>调整金额</RowAction>
                )}
                {mayReview && <RowAction onClick={() => setOpened({ what: 'revocation', link })}>撤销关联</RowAction>}
              </EvidenceRow>
            ))}
          </Rows>
        </Section>
      )}
      {opened?.what === 'allocation' && <AllocationDialog {...dialog} candidate={opened.candidate} />}
      {opened?.what === 'adjustment' && <AdjustmentDialog {...dialog} link={opened.link} />}
      {opened?.what === 'revocation' && <RevocationDialog {...dialog} link={opened.link} />}
    </div>
  )
}

function Lacking({ risk }: Pick<ContractObligation, 'risk'>) {
  const { missingEvidenceTypes: missing = [], warnings = [] } = risk ?? {}
  if (missing.length === 0 && warnings.length === 0) return null
  return (
    <div className="text-warning text-xs">
      {missing.length > 0 && <p>必需但缺失：{missing.map(typeLabel).join('、')}</p>}
      {warnings.map(({ code }) => (
        <p key={code}>风险提示：{obligationWarning(code)}</p>
      ))}
    </div>
  )
}

const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <section>
    <h4 className="mb-1 font-medium text-xs">{title}</h4>
    {children}
  </section>
)

const Rows = ({ children }: { children: ReactNode }) => (
  <ul className="divide-y rounded-control-web border bg-card text-sm">{children}</ul>
)

interface CandidatesProps extends ContractObligationPanelProps {
  onAllocate: (candidate: EvidenceCandidate) => void
}

function Candidates({ contractId, obligation, onAllocate }: CandidatesProps) {
  const { data, error } = useEvidenceCandidates(contractId, obligation.id)
  const told = (text: string) => <p className="text-muted-foreground text-xs">{text}</p>
  if (!data) return told(error ? '候选证据暂时无法加载，请稍后重试。' : '正在查找同工作区的可用证据…')
  if (data.length === 0) return told('暂未找到可分配证据；补充流水、发票、凭证或验收材料后会自动重新计算。')
  return (
    <Rows>
      {data.map((candidate) => {
        const { evidence, reasons, remainingAllocatableAmount: free, usedFor } = candidate
        const { currency } = evidence
        return (
          <EvidenceRow
            key={`${evidence.type} ${evidence.id}`}
            type={evidence.type}
            name={evidence.referenceNumber ?? evidence.date ?? '—'}
            url={evidence.sourceUrl}
            note={[evidence.counterpartyName ?? evidence.description ?? '无相对方说明', evidence.date]
              .filter(Boolean)
              .join(' · ')}
            reasons={reasons}
            amount={evidence.amount && money(evidence.amount, currency)}
            free={free && free !== evidence.amount ? `可分配 ${money(free, currency)}` : undefined}
            usedFor={usedFor}
          >
            {!usedFor && (
              <RowAction isNext onClick={() => onAllocate(candidate)}>
                分配此证据
              </RowAction>
            )}
          </EvidenceRow>
        )
      })}
    </Rows>
  )
}

interface EvidenceRowProps {
  type: string
  name: string
  url: string | null | undefined
  note: string | null
  reasons?: readonly string[]
  amount: string | null | undefined
  free?: string | undefined
  usedFor?: EvidenceCandidate['usedFor']
  children: ReactNode
}

const EvidenceRow = ({ type, name, url, note, reasons = [], amount, free, usedFor, children }: EvidenceRowProps) => (
  <li className="flex min-h-11 items-center gap-x-3 py-1 pr-1 pl-3 max-md:flex-wrap max-md:pr-3">
    <span className="w-14 shrink-0 text-muted-foreground text-xs max-md:w-full">{typeLabel(type)}</span>
    <span className="min-w-0 flex-1">
      <span className="flex flex-wrap items-center gap-x-1.5">
        <SourceLink url={url}>{name}</SourceLink>
        {reasons.map((reason) => (
          <ToneBadge key={reason}>{reason}</ToneBadge>
        ))}
      </span>
      {note && <span className="block truncate text-muted-foreground text-xs">{note}</span>}
      {usedFor && (
        <span className="flex flex-wrap gap-x-2 text-warning text-xs">
          已全部用于
          {usedFor.map(({ name, url }) => (
            <SourceLink key={`${name} ${url}`} url={url}>
              {name}
            </SourceLink>
          ))}
        </span>
      )}
    </span>
    {amount && (
      <span className="shrink-0 text-right">
        <AmountText amount={amount} />
        {free && <span className="block text-muted-foreground text-xs tabular-nums">{free}</span>}
      </span>
    )}
    <span className="flex shrink-0 justify-end max-md:w-full">{children}</span>
  </li>
)

/** Only pages of ours and of the web open; anything else is no address. */
function SourceLink({ url, children }: { url: string | null | undefined; children: string }) {
  const look = 'focus-ring truncate tabular-nums rounded-button underline-offset-4 hover:underline'
  if (url?.startsWith('/uploads/'))
    return (
      <AttachmentLink href={url} target="_blank" title="查看来源" className={look}>
        {children}
      </AttachmentLink>
    )
  if (url?.startsWith('/'))
    return (
      <Link to={url} title="查看来源" className={look}>
        {children}
      </Link>
    )
  if (url && /^https?:\/\//i.test(url))
    return (
      <a href={url} target="_blank" rel="noreferrer" title="查看来源" className={look}>
        {children}
      </a>
    )
  return <span className="truncate tabular-nums">{children}</span>
}
