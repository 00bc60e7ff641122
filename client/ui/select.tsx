import { CaretDownIcon } from '@phosphor-icons/react/CaretDown'
import { CaretUpIcon } from '@phosphor-icons/react/CaretUp'
import { CheckIcon } from '@phosphor-icons/react/Check'
import { Select as SelectPrimitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import type { Option } from '#domain/options.ts'
import { cn } from './cn.ts'
import { insetRow, menuPanel, menuRow } from './menu-styles.ts'

export const Select = SelectPrimitive.Root
export const SelectGroup = SelectPrimitive.Group
export const SelectValue = SelectPrimitive.Value

/** The look of a closed choice, also of one that opens another list. */
export const choiceFrame = [
  'field-frame flex h-control w-full min-w-0 touch-manipulation items-center justify-between gap-2 text-control',
  'rounded-control-web bg-background px-control-x data-placeholder:text-muted-foreground',
  'disabled:cursor-not-allowed disabled:opacity-50 [&>span]:line-clamp-1 [&>span]:text-left',
]

export function SelectTrigger({ className, children, ...props }: ComponentProps<typeof SelectPrimitive.Trigger>) {
  return (
    <SelectPrimitive.Trigger className={cn(choiceFrame, className)} {...props}>
      {children}
      <SelectPrimitive.Icon asChild>
        <CaretDownIcon className="size-icon shrink-0 text-foreground opacity-50" />
      </SelectPrimitive.Icon>
    </SelectPrimitive.Trigger>
  )
}
SelectTrigger.displayName = 'SelectTrigger'

const scrollButton = 'flex cursor-default items-center justify-center py-1'

export function SelectContent({
  className,
  children,
  position = 'popper',
  ...props
}: ComponentProps<typeof SelectPrimitive.Content>) {
  const beside = position === 'popper'
  return (
    <SelectPrimitive.Portal>
      <SelectPrimitive.Content
        position={position}
        sideOffset={beside ? 4 : undefined}
        className={cn(
          menuPanel,
          'relative max-h-(--radix-select-content-available-height) min-w-32 overflow-hidden p-0',
          'max-w-(--radix-select-content-available-width)',
          // Until it has gone, the list keeps the keyboard: a quick Tab and what is typed after it would be lost.
          'origin-(--radix-select-content-transform-origin) data-[state=closed]:animate-none',
          className,
        )}
        {...props}
      >
        <SelectPrimitive.ScrollUpButton className={scrollButton}>
          <CaretUpIcon className="size-icon" />
        </SelectPrimitive.ScrollUpButton>
        <SelectPrimitive.Viewport
          className={cn('p-menu-content', beside && 'w-full min-w-(--radix-select-trigger-width)')}
        >
          {children}
        </SelectPrimitive.Viewport>
        <SelectPrimitive.ScrollDownButton className={scrollButton}>
          <CaretDownIcon className="size-icon" />
        </SelectPrimitive.ScrollDownButton>
      </SelectPrimitive.Content>
    </SelectPrimitive.Portal>
  )
}
SelectContent.displayName = 'SelectContent'

export function SelectLabel({ className, ...props }: ComponentProps<typeof SelectPrimitive.Label>) {
  return (
    <SelectPrimitive.Label
      className={cn('py-1 pr-menu-item-x pl-menu-item-inset font-semibold text-muted-foreground text-xs', className)}
      {...props}
    />
  )
}
SelectLabel.displayName = 'SelectLabel'

type SelectItemProps = Omit<ComponentProps<typeof SelectPrimitive.Item>, 'value'> & {
  value?: string | number | boolean | null
}

/** An option without a value draws nothing: the empty value means that nothing is chosen yet. */
export function SelectItem({ className, children, value, ...props }: SelectItemProps) {
  if (value === undefined || value === null || value === '') return null
  return (
    <SelectPrimitive.Item value={String(value)} className={cn(menuRow, insetRow, className)} {...props}>
      <span className="absolute left-menu-item-x flex size-menu-indicator items-center justify-center">
        <SelectPrimitive.ItemIndicator>
          <CheckIcon className="size-menu-indicator" />
        </SelectPrimitive.ItemIndicator>
      </span>
      <SelectPrimitive.ItemText>{children}</SelectPrimitive.ItemText>
    </SelectPrimitive.Item>
  )
}
SelectItem.displayName = 'SelectItem'

/** The list of a choice among options. */
export const SelectOptions = ({ options }: { options: readonly Option[] }) => (
  <SelectContent>
    {options.map(({ value, label }) => (
      <SelectItem key={value} value={value}>
        {label}
      </SelectItem>
    ))}
  </SelectContent>
)
