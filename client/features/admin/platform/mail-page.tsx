/*
 * Shows the state of the mail server from a single overview answer that is read again at an
 * interval. The page component owns the query and passes a loaded answer down, where it is split
 * among three cards, the alias table and the row of reply identities and links. Nothing below the
 * page component fetches or keeps state, so a refresh redraws everything at once. A failure is
 * shown above the content and does not replace it, so figures already read can stay in view beside
 * the error.
 */
import type { ReactNode } from 'react'
import { useRead } from '#client/core/query/use-read.ts'
import { productDomain } from '#client/core/settings.ts'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { Badge, ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { listed } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { PageIntro } from '#client/ui/page-intro.tsx'
import { Progress } from '#client/ui/progress.tsx'
import { RefreshIcon } from '#client/ui/refresh-icon.tsx'
import { type MailAlias, type MailCopies, type MailOverview, mailCentreApi } from '#domain/admin/platform/mail.ts'
import { failureFrom } from '#domain/failures.ts'

/**
 * The interval is in milliseconds, so an open page asks again each minute. The two retry settings
 * belong to different arguments: the first goes with the request, the second with the polling.
 */
const useMailOverview = () =>
  useRead('admin-mail-overview', mailCentreApi.overview, { retry: false }, { refetchInterval: 60_000, retry: 1 })

/**
 * The position is the power of 1024, so the order must stay, and the last entry is where larger
 * sizes stop climbing.
 */
const units = ['B', 'KB', 'MB', 'GB', 'TB'] as const

/**
 * Picks the unit from the base-2 logarithm, as ten doublings make one step. For 1536 the logarithm
 * is about 10.58, a tenth of that rounds down to 1, and 1536 / 1024 gives "1.5 KB".
 */
export function formatByteSize(bytes: number): string {
  // A negative number or NaN would make the power NaN and the unit undefined, and infinity would
  // be printed as a word, so they end here together with zero.
  if (!Number.isFinite(bytes) || bytes <= 0) return '0 B'
  // The lower bound catches fractions of a byte, whose logarithm is negative. The upper one keeps
  // the index inside the list: 1024 ** 6 would ask for power 6, gets 4, and reads "1048576.0 TB".
  const power = Math.min(Math.max(0, Math.floor(Math.log2(bytes) / 10)), units.length - 1)
  // Bytes are written whole, larger units with one decimal: 512 gives "512 B".
  return `${(bytes / 1024 ** power).toFixed(power === 0 ? 0 : 1)} ${units[power]}`
}

const formatMailTime = (at: string | null | undefined): string => momentText(at, 'time', '—')

/**
 * With asChild the button lends its looks to the anchor, so this stays a real link. The rel values
 * keep the opened page from reaching this window and from being told the referrer.
 */
const OutsideLink = ({ href, children }: { href: string; children: ReactNode }) => (
  <Button asChild variant="outline">
    <a href={href} target="_blank" rel="noopener noreferrer">
      {children}
    </a>
  </Button>
)

const Part = ({ title, line, children }: { title: string; line: string; children: ReactNode }) => (
  <Card>
    <CardBar title={title} note={line} />
    <div className="grid gap-2 px-table-cell-x py-3 text-sm">{children}</div>
  </Card>
)

function Mailbox({ email, enabled, usedBytes, quotaBytes }: MailOverview['mailbox']) {
  // A quota of 0 is divided as if it were 1, which avoids NaN and infinity: 512 bytes used of 0
  // come to 51200 percent and are cut to 100. The text above the bar still shows the true numbers.
  const used = Math.min(100, Math.round((usedBytes / Math.max(1, quotaBytes)) * 100))
  return (
    <Part title="主邮箱" line={email}>
      <p>
        <ToneBadge tone={enabled ? 'success' : 'destructive'}>{enabled ? '启用中' : '已禁用'}</ToneBadge>
      </p>
      <p className="flex justify-between gap-3">
        <span className="text-muted-foreground">容量</span>
        <span className="tabular-nums">
          {formatByteSize(usedBytes)} / {formatByteSize(quotaBytes)}
        </span>
      </p>
      <Progress size="sm" value={used} aria-label="邮箱容量使用率" />
    </Part>
  )
}

const MailClient = ({ client, checkedAt }: Pick<MailOverview, 'client' | 'checkedAt'>) => (
  <Part title="客户端配置" line={client.hostname}>
    <p className="break-all">账号：{client.username}</p>
    <p>
      IMAP（SSL）：{client.imapPort} · SMTP（SSL）：{client.smtpPort}
    </p>
    <p className="text-muted-foreground text-xs">最近检查时间：{formatMailTime(checkedAt)}</p>
  </Part>
)

/**
 * Tells "not set up" from "set up but idle": forwarding counts as running only if the service is
 * both available and enabled.
 */
function copiesLine(copies: MailCopies | undefined): string {
  if (!copies) return '未配置'
  return copies.available && copies.enabled ? '转送中' : '未在转送'
}

/**
 * The details depend on availability alone, so a service that is available but switched off still
 * lists its recipients. Otherwise the last error is shown, and an empty or absent one gives way to
 * the fixed sentence.
 */
const Copies = ({ copies }: { copies: MailCopies | undefined }) => (
  <Part title="日常收信副本" line={copiesLine(copies)}>
    {copies?.available ? (
      <>
        {copies.recipients.map(({ email, pendingMessages, lastAcceptedAt, lastError }) => (
          <p key={email} className="break-words">
            {email}：待发 {pendingMessages} 封 · 最近接收 {formatMailTime(lastAcceptedAt)}
            {lastError && '（等待重试）'}
          </p>
        ))}
        <p>
          节流间隔 {copies.intervalSeconds}s · 每日限额 {copies.dailyLimitPerDestination} 封/地址
        </p>
        <p className="text-muted-foreground text-xs">状态时间：{formatMailTime(copies.checkedAt)}</p>
      </>
    ) : (
      <p className="text-muted-foreground">{copies?.lastError || '未接入副本转送服务'}</p>
    )}
  </Part>
)

const aliasColumns: Column<MailAlias>[] = [
  { title: '别名地址', value: ({ email }) => email },
  { title: '投递目标', value: ({ destinations }) => destinations.join('、') },
  {
    title: '可回信身份',
    // The plain-text form of the cell; the badge below is its drawn form. Both test the same flag
    // and must change together.
    value: ({ canReply }) => (canReply ? '可回信' : '—'),
    show: ({ canReply }) => (canReply ? <ToneBadge tone="success">可回信</ToneBadge> : '—'),
    width: 'w-28',
  },
]

/**
 * Expects a loaded answer. Either outside link may be absent, and then its button is left out.
 */
const Overview = ({ mail }: { mail: MailOverview }) => (
  <>
    <div className="grid gap-3 lg:grid-cols-3">
      <Mailbox {...mail.mailbox} />
      <MailClient {...mail} />
      <Copies copies={mail.copies} />
    </div>
    <Card>
      <CardBar title="域名别名" note="别名收件全部归入主邮箱；带勾选的身份可通过网页邮箱对外回信（经 SES 授权）。" />
      <DataTable
        label="域名别名"
        list={listed(mail.aliases)}
        columns={aliasColumns}
        keyOf={({ email }) => email}
        empty="暂无别名"
      />
    </Card>
    <Card>
      <CardBar title="回信身份与入口" />
      <div className="flex flex-wrap items-center gap-2 px-table-cell-x py-3">
        {mail.replyIdentities.map((email) => (
          <Badge key={email} variant="outline">
            {email}
          </Badge>
        ))}
        {mail.links.webmail && <OutsideLink href={mail.links.webmail}>网页邮箱</OutsideLink>}
        {mail.links.administration && <OutsideLink href={mail.links.administration}>邮箱管理</OutsideLink>}
      </div>
    </Card>
  </>
)

export default function MailCenter() {
  // Pending covers the wait for the first result only, while fetching is also true during later
  // reads. That is why a refresh disables the button but leaves the page standing.
  const { data: mail, error, isPending, isFetching, refetch } = useMailOverview()
  if (isPending) return <LoadingIndicator size="large" tone="primary" className="h-full" />
  // After a failed first read there is no answer, so the domain from the client settings stands
  // in; it does so for a blank domain too.
  const domain = mail?.domain || productDomain
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <PageIntro title="邮件中心" text={`自托管邮箱${domain && `（${domain}）`}配额、别名与转送状态`}>
        <Button type="button" variant="outline" disabled={isFetching} onClick={() => void refetch()}>
          <RefreshIcon isBusy={isFetching} />
          刷新
        </Button>
        {mail?.links.webmail && <OutsideLink href={mail.links.webmail}>打开网页邮箱</OutsideLink>}
      </PageIntro>
      {error && (
        <Alert variant="destructive">
          <AlertDescription>{failureFrom(error).message || '暂时无法读取邮件服务，请稍后重试'}</AlertDescription>
        </Alert>
      )}
      {mail && <Overview mail={mail} />}
    </PageContainer>
  )
}
