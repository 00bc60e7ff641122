import { FileIcon } from '@phosphor-icons/react/File'
import { useQuery } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { useNavigate } from 'react-router'
import { AttachmentLink } from '#client/core/attachments/attachment-link.tsx'
import { call } from '#client/core/request/call.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Skeleton } from '#client/ui/skeleton.tsx'
import { type VoucherEvidence, type VoucherLinkedInvoice, voucherDocumentsApi } from '#domain/banking/api.ts'
import { formatAmount } from '#domain/money.ts'

const Muted = ({ children }: { children: ReactNode }) => <p className="text-muted-foreground text-sm">{children}</p>

export const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="grid content-start gap-2">
    <h3 className="font-medium text-sm">{title}</h3>
    {children}
  </section>
)

export const VoucherAttachments = ({ urls }: { urls: readonly string[] }) =>
  urls.length > 0 && (
    <Section title="附件">
      <ul className="flex flex-wrap gap-2">
        {urls.map((url, position) => (
          <li key={url}>
            <AttachmentLink
              href={url}
              target="_blank"
              className="focus-ring inline-flex items-center gap-1.5 rounded-button border px-2.5 py-1 text-sm hover:bg-accent"
            >
              <FileIcon aria-hidden />
              附件{position + 1}
            </AttachmentLink>
          </li>
        ))}
      </ul>
    </Section>
  )

/** What proves the voucher; asked for only while somebody looks. */
export function VoucherEvidenceList({ entryId, isShown }: { entryId: string; isShown: boolean }) {
  const workspaceId = useWorkspaceId()
  const evidence = useQuery({
    queryKey: ['journal-entry-evidence', workspaceId, entryId],
    queryFn: ({ signal }) => call(voucherDocumentsApi.evidence, { params: { id: entryId }, signal }),
    enabled: isShown && workspaceId !== '',
    retry: 1,
  })
  return (
    <Section title="关联证据">
      {evidence.isPending && <Muted>正在加载证据</Muted>}
      {evidence.isError && <Muted>加载证据失败，请刷新页面重试</Muted>}
      {evidence.data?.evidence.length === 0 && <Muted>暂无关联证据</Muted>}
      {evidence.data?.evidence.map((item) => (
        <Evidence key={item.id} {...item} />
      ))}
    </Section>
  )
}

const Evidence = ({ type, role, isRequired, name, contentHash, protectedUrl }: VoucherEvidence) => (
  <div className="grid gap-1 rounded-card border p-3 text-sm">
    <div className="flex flex-wrap items-center gap-1.5">
      <ToneBadge>{type}</ToneBadge>
      <ToneBadge>{role}</ToneBadge>
      {isRequired && <ToneBadge tone="warning">必需</ToneBadge>}
      {protectedUrl && (
        <AttachmentLink
          href={protectedUrl}
          target="_blank"
          className="focus-ring ml-auto rounded-button text-primary underline-offset-4 hover:underline"
        >
          查看
        </AttachmentLink>
      )}
    </div>
    <p className="break-words">{name || '未命名证据'}</p>
    {contentHash && (
      <p className="truncate font-mono text-muted-foreground text-xs" title={contentHash}>
        SHA-256 摘要：{contentHash}
      </p>
    )}
  </div>
)

export function VoucherInvoices({ entryId }: { entryId: string }) {
  const workspaceId = useWorkspaceId()
  const invoices = useQuery({
    queryKey: ['related-invoices', workspaceId, entryId],
    queryFn: ({ signal }) => call(voucherDocumentsApi.invoices, { params: { id: entryId }, signal }),
    enabled: workspaceId !== '',
    retry: 2,
  })
  return (
    <Section title="关联发票">
      {invoices.isPending && [0, 1].map((place) => <Skeleton key={place} className="h-14" />)}
      {invoices.isError && <Muted>加载关联发票失败，请刷新页面重试</Muted>}
      {invoices.data?.invoices.length === 0 && <Muted>暂无关联发票</Muted>}
      {invoices.data?.invoices.map((invoice) => (
        <Invoice key={invoice.id} invoice={invoice} />
      ))}
    </Section>
  )
}

function Invoice({ invoice }: { invoice: VoucherLinkedInvoice }) {
  const navigate = useNavigate()
  const isSale = invoice.direction === 'output'
  const kind = isSale ? '销项' : '进项'
  return (
    <button
      type="button"
      aria-label={`查看${kind}发票 ${invoice.invoice_number}`}
      className="focus-ring grid gap-1 rounded-card border p-3 text-left text-sm hover:bg-accent"
      onClick={() => void navigate(`/invoices/${invoice.id}`)}
    >
      <span className="flex flex-wrap items-center gap-1.5">
        <ToneBadge tone={isSale ? 'primary' : 'neutral'}>{kind}</ToneBadge>
        <span className="min-w-0 flex-1 truncate">{isSale ? invoice.buyer_name : invoice.seller_name}</span>
        <span className="tabular-nums">{formatAmount(invoice.amount_incl_tax)}</span>
      </span>
      <span className="flex flex-wrap items-center gap-x-3 text-muted-foreground text-xs tabular-nums">
        {invoice.invoice_number}
        <span>{invoice.issue_date.split('T')[0]}</span>
        <ToneBadge>{invoice.attachment_url ? '有原件' : '未上传原件'}</ToneBadge>
      </span>
    </button>
  )
}
