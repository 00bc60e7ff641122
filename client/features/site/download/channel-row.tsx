/*
 * Renders one download channel as a row of a definition list. The fixed texts come from `channel`,
 * and what was learned at run time comes from `known`, which decides between the link and the
 * notice that nothing is offered yet. A checksum gets its own line with a copy button, provided
 * that the package isn't missing.
 */
import { Badge } from '#client/ui/badge.tsx'
import { ControlButton } from '#client/ui/control.tsx'
import { ArrowLink } from '../site-frame.tsx'
import { useCopied } from '../use-copied.ts'
import type { DownloadChannel } from './channels.ts'
import type { Package } from './use-packages.ts'

function Checksum({ text }: { text: string }) {
  const { isCopied, copy, forget } = useCopied(1800)
  // `forget` goes before `copy`, so a second press doesn't build on the mark of the first. The
  // promise isn't awaited, as the label follows `isCopied`.
  const copyAnew = () => {
    forget()
    void copy(text)
  }
  return (
    <dd className="flex flex-wrap items-center gap-x-3 text-muted-foreground text-xs">
      <span className="min-w-0 break-all">
        SHA-256 <code className="font-mono">{text}</code>
      </span>
      <ControlButton type="button" onClick={copyAnew} className="text-primary underline-offset-4 hover:underline">
        {isCopied ? '已复制' : '复制校验值'}
      </ControlButton>
    </dd>
  )
}

interface DownloadChannelRowProps {
  channel: DownloadChannel
  /**
   * Undefined as long as nothing has been learned of the package. A channel with a link but no
   * `file` is not asked about, so it stays that way.
   */
  known?: Package | undefined
  isRecommended: boolean
}

/**
 * The default applies to undefined and makes an unknown package act like a present one:
 * `isMissing` is unset, so the link shows.
 */
export function DownloadChannelRow({ channel, known = {}, isRecommended }: DownloadChannelRowProps) {
  // `icon` gets a capital because JSX would take a lower-case name for an HTML element.
  const { id, icon: Drawing, name, detail, version, requires, href, actionLabel } = channel
  return (
    <div
      id={`channel-${id}`}
      className="grid scroll-mt-20 grid-cols-[auto_minmax(0,1fr)] gap-x-4 gap-y-1.5 border-t py-5 *:col-start-2 last:border-b"
    >
      <dt className="col-span-full col-start-1! grid grid-cols-subgrid items-center font-semibold text-base">
        <Drawing aria-hidden className="size-5 text-primary" />
        <span className="flex flex-wrap items-center gap-x-3 gap-y-1">
          {name}
          {isRecommended && <Badge>适合当前设备</Badge>}
        </span>
      </dt>
      <dd className="text-pretty text-muted-foreground text-sm leading-relaxed">{detail}</dd>
      <dd className="flex flex-wrap items-center justify-between gap-x-6 gap-y-1.5 text-sm">
        <span className="text-muted-foreground tabular-nums">
          {version} · {requires}
        </span>
        {known.isMissing ? (
          <span className="text-muted-foreground">暂未开放下载</span>
        ) : (
          <ArrowLink href={href}>{actionLabel}</ArrowLink>
        )}
      </dd>
      {known.checksum && !known.isMissing && <Checksum text={known.checksum} />}
    </div>
  )
}
