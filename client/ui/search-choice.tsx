import { CaretDownIcon } from '@phosphor-icons/react/CaretDown'
import { CheckIcon } from '@phosphor-icons/react/Check'
import { type ComponentProps, type ReactNode, useEffect, useState } from 'react'
import type { Option } from '#domain/options.ts'
import { cn } from './cn.ts'
import { Command, CommandEmpty, CommandGroup, CommandInput, CommandItem, CommandList } from './command.tsx'
import { type Asked, ListState } from './list-state.tsx'
import { Popover, PopoverContent, PopoverTrigger } from './popover.tsx'
import { choiceFrame } from './select.tsx'
import { LoadingSkeleton } from './skeleton.tsx'
import { useDebouncedValue } from './use-debounced-value.ts'

interface SearchChoiceProps extends Omit<ComponentProps<'button'>, 'value' | 'onChange'> {
  /** What is chosen from: "客户或供应商". */
  what: string
  /** The option that is chosen now, if any. */
  value: Option | undefined
  /** Offered before anything is typed, to take a choice back. */
  none: string
  /** What was found for the text of the last `onSearch`; until it has come, `isPlaceholderData`. */
  list: Asked<readonly Option[]> & { isPlaceholderData: boolean }
  onSearch: (text: string) => void
  onChange: (value: string | undefined) => void
  /** Said where nothing fits. */
  empty: ReactNode
  /** Below the options, such as that there are more. */
  note?: ReactNode
}

/** A choice among more than a list can hold: the options are asked for while somebody types. */
export function SearchChoice(props: SearchChoiceProps) {
  const { what, value, none, list, onSearch, onChange, empty, note, className, ...trigger } = props
  const [isOpen, setOpen] = useState(false)
  const choose = (chosen: string | undefined) => {
    setOpen(false)
    onChange(chosen)
  }
  return (
    <Popover modal open={isOpen} onOpenChange={setOpen}>
      <PopoverTrigger asChild>
        <button
          type="button"
          role="combobox"
          aria-expanded={isOpen}
          className={cn(choiceFrame, className)}
          onKeyDown={(event) => {
            if (event.key !== 'ArrowDown' && event.key !== 'ArrowUp') return
            event.preventDefault()
            setOpen(true)
          }}
          {...trigger}
        >
          <span>{value?.label ?? none}</span>
          <CaretDownIcon aria-hidden className="size-icon shrink-0 opacity-50" />
        </button>
      </PopoverTrigger>
      <PopoverContent
        aria-label={`选择${what}`}
        align="start"
        className="w-(--radix-popover-trigger-width) min-w-64 p-0"
      >
        <Options {...{ what, value, none, list, onSearch, empty, note }} onChoose={choose} />
      </PopoverContent>
    </Popover>
  )
}

interface OptionsProps
  extends Pick<SearchChoiceProps, 'what' | 'value' | 'none' | 'list' | 'onSearch' | 'empty' | 'note'> {
  onChoose: (value: string | undefined) => void
}

const nothing = '-'

function Options({ what, value, none, list, onSearch, empty, note, onChoose }: OptionsProps) {
  const [typed, setTyped] = useState('')
  const [highlighted, setHighlighted] = useState('')
  const text = typed.trim()
  const settled = useDebouncedValue(text, 200)
  useEffect(() => onSearch(settled), [settled, onSearch])
  // What was found for an earlier text may stand there, but a quick Enter must not take it.
  const isAnswered = text === settled && !list.isPlaceholderData
  const first = text ? (list.data?.[0]?.value ?? '') : nothing
  useEffect(() => setHighlighted(first), [first])
  return (
    <Command shouldFilter={false} label={`搜索${what}`} value={highlighted} onValueChange={setHighlighted}>
      <CommandInput placeholder={`搜索${what}`} value={typed} onValueChange={setTyped} maxLength={100} />
      <ListState list={list} what={what} loading={<LoadingSkeleton variant="list" count={4} className="p-3" />}>
        {(options) => (
          <CommandList label={what} aria-busy={!isAnswered}>
            {isAnswered && <CommandEmpty className="px-3">{empty}</CommandEmpty>}
            <CommandGroup>
              {!text && (
                <CommandItem value={nothing} onSelect={() => onChoose(undefined)}>
                  <CheckIcon aria-hidden className={cn(value && 'invisible')} />
                  {none}
                </CommandItem>
              )}
              {options.map((option) => (
                <CommandItem
                  key={option.value}
                  value={option.value}
                  onSelect={() => isAnswered && onChoose(option.value)}
                >
                  <CheckIcon aria-hidden className={cn(option.value !== value?.value && 'invisible')} />
                  <span className="min-w-0 break-words">{option.label}</span>
                </CommandItem>
              ))}
            </CommandGroup>
          </CommandList>
        )}
      </ListState>
      {note && <p className="border-t px-3 py-2 text-muted-foreground text-xs">{note}</p>}
    </Command>
  )
}
