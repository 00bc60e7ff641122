/*
 * Renders one entry of a failover chain in two halves that share nothing but their props: the
 * text, with position, provider, key state, model and address, and the row of icon buttons.
 * Switching on or off and removing are sent from here with the entry's id. Editing and moving are
 * only reported upwards through onEdit and onMove, since they concern the open editor and the
 * order of the whole chain, which the parent holds.
 */
import type { Icon } from '@phosphor-icons/react'
import { ArrowDownIcon } from '@phosphor-icons/react/ArrowDown'
import { ArrowUpIcon } from '@phosphor-icons/react/ArrowUp'
import { PencilSimpleIcon } from '@phosphor-icons/react/PencilSimple'
import { PowerIcon } from '@phosphor-icons/react/Power'
import { TrashIcon } from '@phosphor-icons/react/Trash'
import { XIcon } from '@phosphor-icons/react/X'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { type FailoverChainEntry, isWithoutKey } from '#domain/admin/ai/configurations.ts'
import { providerName } from '#domain/ai/providers.ts'
import { useRemoveFailoverEntry, useToggleFailoverEntry } from '../use-ai-config.ts'

/** What may be said of the key that opens an entry. */
function keyMark({ provider, api_key_encrypted: key, config_options: options }: FailoverChainEntry) {
  // Has to come before the look at the key: a provider that runs without one would otherwise be
  // marked as lacking it. No look is given, so the muted colour of the text stays.
  if (isWithoutKey(provider, options?.auth_mode)) return { text: '无需认证', title: '自托管服务，不使用 API Key' }
  return key
    ? { text: '已配置', title: 'API Key 已配置', look: 'text-success' }
    : { text: '缺少', title: '未配置 API Key', look: 'text-warning' }
}

interface EntryProps {
  entry: FailoverChainEntry
  /**
   * Counted from zero: place 0 is drawn as #1 and marked as the primary.
   */
  place: number
}

export function EntryText({ entry, place }: EntryProps) {
  const { provider, model, base_url: address, is_active: isActive } = entry
  const isFirst = place === 0
  const { text, title, look } = keyMark(entry)
  return (
    <>
      <span
        className={cn(
          'w-6 shrink-0 text-sm tabular-nums',
          isFirst ? 'font-semibold text-primary' : 'text-muted-foreground',
        )}
      >
        #{place + 1}
      </span>
      <div className={cn('min-w-0 flex-1', !isActive && 'opacity-50')}>
        <p className="flex flex-wrap items-center gap-2 text-sm">
          <span className="font-medium">{providerName(provider)}</span>
          {isFirst && <ToneBadge tone="primary">主</ToneBadge>}
          <span title={title} className={cn('text-muted-foreground text-xs', look)}>
            {text}
          </span>
        </p>
        <p className="truncate text-muted-foreground text-xs">
          {model} · {address}
        </p>
      </div>
    </>
  )
}

interface EntryActsProps extends EntryProps {
  isLast: boolean
  isOpen: boolean
  /**
   * True while a new order is being saved; the parent gives the same value to every row.
   */
  isMoving: boolean
  onEdit: () => void
  /**
   * Takes the wanted place, not a step: from place 2, up asks for 1 and down for 3.
   */
  onMove: (to: number) => void
}

export function EntryActs({ entry, place, isLast, isOpen, isMoving, onEdit, onMove }: EntryActsProps) {
  const { id, model, is_active: isActive } = entry
  // Called once per row; each isPending blocks just the button that belongs to it.
  const switching = useToggleFailoverEntry()
  const removing = useRemoveFailoverEntry()
  // The arrows stop at the ends of the chain, so onMove is never asked for place -1 or for one
  // past the last. They also wait for a pending move, because the parent works out the next order
  // from the entries as they are listed now.
  return (
    <div className="flex max-md:w-full max-md:justify-end">
      <Act icon={isOpen ? XIcon : PencilSimpleIcon} label="编辑" of={model} onPress={onEdit} />
      <Act
        icon={PowerIcon}
        label={isActive ? '点击禁用' : '点击启用'}
        of={model}
        className={cn(isActive && 'text-success')}
        isDisabled={switching.isPending}
        onPress={() => switching.mutate({ params: { id }, body: { is_active: !isActive } })}
      />
      <Act
        icon={ArrowUpIcon}
        label="上移"
        of={model}
        isDisabled={place === 0 || isMoving}
        onPress={() => onMove(place - 1)}
      />
      <Act
        icon={ArrowDownIcon}
        label="下移"
        of={model}
        isDisabled={isLast || isMoving}
        onPress={() => onMove(place + 1)}
      />
      <Act
        icon={TrashIcon}
        label="移除"
        of={model}
        className="text-destructive"
        isDisabled={removing.isPending}
        onPress={() => removing.mutate({ params: { id } })}
      />
    </div>
  )
}

interface ActProps {
  icon: Icon
  label: string
  of: string
  className?: string
  isDisabled?: boolean
  onPress: () => void
}

/**
 * The tooltip needs just the label, but the same buttons come back in every row, so the model is
 * added to the accessible name: "上移 gpt-4", for instance.
 */
const Act = ({ icon: ActIcon, label, of, className, isDisabled, onPress }: ActProps) => (
  <Button
    type="button"
    variant="ghost"
    size="icon-sm"
    title={label}
    aria-label={`${label} ${of}`}
    disabled={isDisabled}
    className={cn('max-md:size-11', className)}
    onClick={onPress}
  >
    <ActIcon aria-hidden />
  </Button>
)
