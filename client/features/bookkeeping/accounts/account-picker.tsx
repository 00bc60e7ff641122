import { CheckIcon } from '@phosphor-icons/react/Check'
import { Popover as PopoverPrimitive } from 'radix-ui'
import { type KeyboardEvent, useEffect, useEffectEvent, useId, useRef, useState } from 'react'
import { cn } from '#client/ui/cn.ts'
import { isComposing } from '#client/ui/composing.ts'
import { Input } from '#client/ui/input.tsx'
import type { Account } from '#domain/bookkeeping/api.ts'
import { accountsFor } from '#domain/bookkeeping/find-accounts.ts'

const titleOf = (account: Account | undefined): string => (account ? `${account.code} ${account.name}` : '')

/** Why vouchers can't name this account, as far as it is so. */
export function whyUnbookable({ is_leaf, is_active }: Account): string | undefined {
  if (!is_active) return '已停用'
  return is_leaf ? undefined : '有下级科目'
}

/** So many choices are drawn at a time, the next as they are scrolled to: typing never waits for a long chart. */
const stretch = 100

interface AccountPickerProps {
  /** Undefined until they are there; what is typed before then is looked up when they come. */
  accounts: readonly Account[] | undefined
  value: string
  onChange: (id: string) => void
  placeholder?: string
  disabled?: boolean
  /** For reading the books, where an account with others below it stands for all of them. */
  takesAny?: boolean
  'aria-label'?: string
  'aria-invalid'?: boolean
  /** Marks the fields between which Enter moves. */
  'data-entry-field'?: boolean
}

/** One field to type a code or a name into; arrows choose, Enter takes the choice and moves on. */
export function AccountPicker({
  accounts: chart,
  value,
  onChange,
  placeholder = '选择科目',
  takesAny = false,
  ...props
}: AccountPickerProps) {
  const reasonAgainst = takesAny ? () => undefined : whyUnbookable
  const accounts = chart ?? []
  const listId = useId()
  const input = useRef<HTMLInputElement>(null)
  const [search, setSearch] = useState<string | null>(null)
  const [moved, setMoved] = useState<number | null>(null)
  const [reach, setReach] = useState(stretch)
  const [refused, setRefused] = useState<Account | null>(null)
  const [awaited, setAwaited] = useState('')
  const chosen = accounts.find(({ id }) => id === value)
  const isOpen = search !== null
  const choices = isOpen ? accountsFor(accounts, search) : []
  const first =
    search === '' && chosen ? choices.indexOf(chosen) : choices.findIndex((account) => !reasonAgainst(account))
  const active = moved ?? Math.max(0, first)
  const shown = choices.slice(0, Math.max(reach, active + stretch))

  const open = (text: string) => {
    setSearch(text)
    setReach(stretch)
    setMoved(null)
    setRefused(null)
    setAwaited('')
  }
  const close = () => setSearch(null)
  /** Answers whether the field is settled. An account that takes no postings leaves the list open and says why. */
  const choose = (account: Account): boolean => {
    if (account.id !== value && reasonAgainst(account)) {
      setRefused(account)
      return false
    }
    if (account.id !== value) onChange(account.id)
    close()
    return true
  }
  const settleLater = (text: string) => {
    setAwaited(text.trim())
    close()
  }
  const chooseAwaited = useEffectEvent(() => {
    if (!awaited) return
    const account = accountsFor(accounts, awaited).find((found) => !reasonAgainst(found))
    // What names no account stays in sight.
    if (account && choose(account)) setAwaited('')
  })
  useEffect(() => {
    if (chart) chooseAwaited()
  }, [chart])
  const chooseOrClear = (account: Account) => {
    if (account.id === value) onChange('')
    choose(account)
  }
  const onKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
    if (isComposing(event)) return
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
    if (step) {
      event.preventDefault()
      if (!isOpen) return open('')
      setMoved(Math.min(Math.max(active + step, 0), choices.length - 1))
    } else if (isOpen && !chart && (event.key === 'Enter' || event.key === 'Tab')) {
      settleLater(search)
    } else if (isOpen && event.key === 'Enter') {
      const account = choices[active]
      // What matches nothing would be lost without a word if the focus moved on.
      // Otherwise Enter goes on to the next field, which is the voucher's business.
      if (!account || !choose(account)) event.stopPropagation()
    } else if (isOpen && event.key === 'Escape') {
      event.stopPropagation()
      close()
    } else if (isOpen && event.key === 'Tab') {
      const account = choices[active]
      const isTyped = search.trim() !== '' && account !== undefined && account !== refused
      if (!isTyped) close()
      else if (!choose(account)) event.preventDefault()
    }
  }

  return (
    <PopoverPrimitive.Root open={isOpen} onOpenChange={(next) => !next && close()}>
      <PopoverPrimitive.Anchor asChild>
        <Input
          ref={input}
          role="combobox"
          autoComplete="off"
          aria-expanded={isOpen}
          aria-controls={isOpen ? listId : undefined}
          aria-activedescendant={isOpen && choices[active] ? `${listId}-${active}` : undefined}
          placeholder={isOpen ? '搜索科目编码或名称...' : placeholder}
          value={search ?? (awaited || titleOf(chosen))}
          onChange={(event) => open(event.target.value)}
          onClick={() => !isOpen && open(awaited)}
          onFocus={(event) => event.target.select()}
          onBlur={close}
          onKeyDown={onKeyDown}
          {...props}
        />
      </PopoverPrimitive.Anchor>
      <PopoverPrimitive.Portal>
        <PopoverPrimitive.Content
          align="start"
          sideOffset={4}
          onOpenAutoFocus={(event) => event.preventDefault()}
          onCloseAutoFocus={(event) => event.preventDefault()}
          onInteractOutside={(event) => event.target === input.current && event.preventDefault()}
          onScroll={({ currentTarget: { scrollTop, clientHeight, scrollHeight } }) => {
            if (scrollTop + 2 * clientHeight > scrollHeight) setReach(shown.length + stretch)
          }}
          className="floating-panel z-50 max-h-72 min-w-(--radix-popover-trigger-width) overflow-y-auto rounded-popover border bg-popover p-1 text-popover-foreground shadow-lg outline-none"
        >
          <div id={listId} role="listbox" aria-label="会计科目">
            {shown.map((account, position) => (
              <Choice
                key={account.id}
                id={`${listId}-${position}`}
                account={account}
                reason={reasonAgainst(account)}
                isActive={position === active}
                isChosen={account.id === value}
                onChoose={() => chooseOrClear(account)}
              />
            ))}
          </div>
          {refused && (
            <p role="alert" className="sticky bottom-0 rounded-button bg-popover px-2 py-1.5 text-destructive text-xs">
              {titleOf(refused)}
              {whyUnbookable(refused)}，不能记账，请选择其他末级科目。
            </p>
          )}
          {isOpen && choices.length === 0 && (
            <p role={chart ? 'alert' : 'status'} className="px-2 py-3 text-muted-foreground text-sm">
              {chart ? '未找到匹配的科目' : '加载中...'}
            </p>
          )}
        </PopoverPrimitive.Content>
      </PopoverPrimitive.Portal>
    </PopoverPrimitive.Root>
  )
}

interface ChoiceProps {
  id: string
  account: Account
  /** Why it can't be chosen. */
  reason: string | undefined
  isActive: boolean
  isChosen: boolean
  onChoose: () => void
}

function Choice({ id, account, reason, isActive, isChosen, onChoose }: ChoiceProps) {
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the keyboard works from the field, which keeps the focus
    <div
      id={id}
      role="option"
      tabIndex={-1}
      aria-selected={isActive}
      aria-disabled={reason !== undefined}
      ref={(element) => {
        if (isActive) element?.scrollIntoView({ block: 'nearest' })
      }}
      onMouseDown={(event) => event.preventDefault()}
      onClick={onChoose}
      className={cn(
        'flex cursor-default items-center gap-2 rounded-button px-2 py-1.5 text-sm hover:bg-accent',
        isActive && 'bg-accent text-accent-foreground',
      )}
    >
      <span className="w-16 shrink-0 text-muted-foreground tabular-nums">{account.code}</span>
      <span className="min-w-0 flex-1">
        <span className={cn('block truncate', reason && 'text-muted-foreground')}>{account.name}</span>
        {account.description && (
          <span className="block max-w-72 truncate text-muted-foreground text-xs">{account.description}</span>
        )}
      </span>
      {reason && <span className="shrink-0 text-muted-foreground text-xs">{reason}</span>}
      {isChosen && <CheckIcon aria-hidden className="size-4 shrink-0" />}
    </div>
  )
}
