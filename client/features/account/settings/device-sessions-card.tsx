/*
 * Lists signed-in sessions grouped by device and lets the user end one session, a whole group, or
 * those on other devices. `useDeviceSessions` supplies the groups, the paging and the three revoke
 * actions, which are passed down to the groups and rows. This card itself holds only which groups
 * are unfolded. Ending a session or group goes through `EndButton`, which asks first when the
 * current session is affected.
 */
import { CaretDownIcon } from '@phosphor-icons/react/CaretDown'
import { DesktopIcon } from '@phosphor-icons/react/Desktop'
import { DeviceMobileIcon } from '@phosphor-icons/react/DeviceMobile'
import { useState } from 'react'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { LoadingIndicator, LoadingLine } from '#client/ui/loading-indicator.tsx'
import type { DeviceSession, DeviceSessionGroup } from '#domain/account/api.ts'
import { deviceKindOf, formatLastActive } from './last-active.ts'
import { SettingsCard } from './settings-card.tsx'
import { useDeviceSessions } from './use-device-sessions.ts'

/**
 * Serves both as React key and as entry in `opened`, so a group stays unfolded across a refetch as
 * long as its label and address are unchanged. A missing address becomes "unknown": the label
 * "Phone" gives "Phone::unknown".
 */
const keyOf = ({ device_label, ip_address }: DeviceSessionGroup) => `${device_label}::${ip_address ?? 'unknown'}`

export function DeviceSessionsCard() {
  const sessions = useDeviceSessions()
  const { groups, pagination, page, setPage, isLoading, isFailed, retry, revoke, revokeGroup, revokeAll } = sessions
  // Holds keys of groups unfolded by hand. Groups with a single session are rendered open without
  // being in here.
  const [opened, setOpened] = useState<ReadonlySet<string>>(new Set())
  // Adds up sessions, not groups: two groups with 3 and 1 sessions give 4. While no groups are
  // loaded the sum is 0, which also hides the button for leaving other devices.
  const count = groups.reduce((sum, group) => sum + group.session_count, 0)

  const toggle = (key: string) => {
    // Works on a copy, because React skips the render when state is set to the same object.
    const next = new Set(opened)
    // `delete` returns false when the key was absent, and only then is it added. With "a"
    // unfolded, toggling "a" leaves an empty set and toggling "b" gives both.
    if (!next.delete(key)) next.add(key)
    setOpened(next)
  }
  // Becomes false with one session or none, so the card's header then shows no button.
  const leaveOthers = count > 1 && (
    <Button variant="outline" size="sm" disabled={revokeAll.isPending} onClick={() => revokeAll.mutate()}>
      {revokeAll.isPending && <LoadingIndicator label="正在退出" />}
      退出其他设备
    </Button>
  )
  return (
    <SettingsCard title="登录设备" description="管理当前所有已登录的设备和会话" action={leaveOthers}>
      {isLoading && <LoadingLine label="正在加载" />}
      {isFailed && (
        <div role="alert" className="flex items-center justify-between gap-3 text-sm">
          无法读取登录设备，请检查网络后重试
          <Button variant="outline" size="sm" onClick={retry}>
            重试
          </Button>
        </div>
      )}
      {!isLoading && !isFailed && groups.length === 0 && <p className="text-muted-foreground text-sm">无活跃会话</p>}
      {groups.map((group) => (
        <DeviceGroup
          key={keyOf(group)}
          group={group}
          isOpen={group.session_count <= 1 || opened.has(keyOf(group))}
          onToggle={() => toggle(keyOf(group))}
          revoke={revoke}
          revokeGroup={revokeGroup}
        />
      ))}
      {pagination.total_pages > 1 && (
        <div className="flex flex-wrap items-center justify-between gap-2 text-muted-foreground text-sm tabular-nums">
          共 {pagination.total} 组 · 第 {page} / {pagination.total_pages} 页
          <div className="flex gap-2">
            <Button variant="outline" size="sm" disabled={page <= 1} onClick={() => setPage(page - 1)}>
              上一页
            </Button>
            <Button
              variant="outline"
              size="sm"
              disabled={page >= pagination.total_pages}
              onClick={() => setPage(page + 1)}
            >
              下一页
            </Button>
          </div>
        </div>
      )}
    </SettingsCard>
  )
}

/**
 * The action types are taken from the hook's return type, so they follow it when it changes.
 */
interface DeviceGroupProps extends Pick<ReturnType<typeof useDeviceSessions>, 'revoke' | 'revokeGroup'> {
  group: DeviceSessionGroup
  isOpen: boolean
  onToggle: () => void
}

const CurrentMark = () => <ToneBadge tone="success">当前设备</ToneBadge>

/** Ends sessions at a press, but asks before it ends the one at hand. */
function EndButton({ label, isCurrent, isBusy, end }: EndButtonProps) {
  // Becomes true only for the current session, where ending it means signing in again. For others
  // `end` runs at the press, with its rejection swallowed because nothing here waits for it. The
  // confirm dialog receives `end` itself and with it the promise.
  const [isAsking, setAsking] = useState(false)
  return (
    <>
      <Button
        type="button"
        variant="ghost"
        size="sm"
        className="text-destructive hover:text-destructive"
        disabled={isBusy}
        onClick={() => (isCurrent ? setAsking(true) : void end().catch(() => undefined))}
      >
        {label}
      </Button>
      {isAsking && (
        <ConfirmDialog title="退出当前设备？" action="退出当前设备" onConfirm={end} onClose={() => setAsking(false)}>
          您正在使用这台设备，退出后需要重新登录。
        </ConfirmDialog>
      )}
    </>
  )
}

/**
 * `isCurrent` decides whether to ask first, and `isBusy` blocks another press while the same
 * request is pending. `end` must return its promise, since the button attaches a catch to it.
 */
interface EndButtonProps {
  label: string
  isCurrent: boolean
  isBusy: boolean
  end: () => Promise<unknown>
}

function DeviceGroup({ group, isOpen, onToggle, revoke, revokeGroup }: DeviceGroupProps) {
  // Only the kind "phone" gets the phone icon; whatever else `deviceKindOf` returns falls to the
  // desktop icon.
  const DeviceIcon = deviceKindOf(group.device_label) === 'phone' ? DeviceMobileIcon : DesktopIcon
  // One current session marks the whole group, since revoking the group would end that session
  // along with the rest. The group's button therefore asks first, even when it holds several other
  // sessions.
  const isCurrent = group.sessions.some(({ is_current }) => is_current)
  return (
    <div className="rounded-card border">
      <div className="flex items-center gap-2 pr-2">
        <button
          type="button"
          aria-expanded={isOpen}
          onClick={onToggle}
          className="focus-ring flex min-w-0 flex-1 items-center gap-3 rounded-card p-3 text-left hover:bg-accent/50"
        >
          <DeviceIcon aria-hidden className="size-5 shrink-0 text-muted-foreground" />
          <span className="min-w-0 flex-1">
            <span className="flex items-center gap-2 font-medium text-body">
              <span className="truncate">{group.device_label}</span>
              {isCurrent && <CurrentMark />}
            </span>
            <span className="block text-muted-foreground text-sm">
              {group.ip_address ?? '未知 IP'} · {group.session_count} 个会话 · 活跃于{' '}
              {formatLastActive(group.last_used_at)}
            </span>
          </span>
          <CaretDownIcon
            aria-hidden
            className={cn('size-icon shrink-0 text-muted-foreground', isOpen && 'rotate-180')}
          />
        </button>
        <EndButton
          label="全部撤销"
          isCurrent={isCurrent}
          isBusy={revokeGroup.isPendingOn(group.session_ids.join())}
          end={() => revokeGroup.mutateAsync({ body: { ids: group.session_ids } })}
        />
      </div>
      {isOpen && (
        <ul className="divide-y border-t">
          {group.sessions.map((session) => (
            <SessionRow key={session.id} session={session} revoke={revoke} />
          ))}
        </ul>
      )}
    </div>
  )
}

/**
 * Ends a single session by its id, where the group's button sends the list of ids. A session
 * without a last use shows its creation time instead, and one without a user agent gets a fallback
 * text and no tooltip.
 */
function SessionRow({ session, revoke }: { session: DeviceSession; revoke: DeviceGroupProps['revoke'] }) {
  return (
    <li className="flex items-center gap-3 py-2 pr-2 pl-11">
      <div className="min-w-0 flex-1">
        <p className="flex items-center gap-2 text-sm" title={session.user_agent ?? undefined}>
          <span className="truncate">{session.user_agent ?? '未知浏览器'}</span>
          {session.is_current && <CurrentMark />}
        </p>
        <p className="text-muted-foreground text-xs">
          活跃于 {formatLastActive(session.last_used_at ?? session.created_at)}
        </p>
      </div>
      <EndButton
        label="撤销"
        isCurrent={session.is_current}
        isBusy={revoke.isPendingOn(session.id)}
        end={() => revoke.mutateAsync({ params: { id: session.id } })}
      />
    </li>
  )
}
