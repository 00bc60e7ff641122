import { MagnifyingGlassIcon } from '@phosphor-icons/react/MagnifyingGlass'
import { Command as CommandPrimitive, useCommandState } from 'cmdk'
import { type ComponentProps, useEffect, useRef } from 'react'
import { cn } from './cn.ts'
import { Dialog, DialogContent, DialogTitle } from './dialog.tsx'

export function Command({ className, label = '命令菜单', ...props }: ComponentProps<typeof CommandPrimitive>) {
  return (
    <CommandPrimitive
      label={label}
      className={cn(
        'flex size-full flex-col overflow-hidden rounded-command bg-popover text-popover-foreground outline-none',
        className,
      )}
      {...props}
    />
  )
}
Command.displayName = 'Command'

interface CommandDialogProps extends ComponentProps<typeof Dialog> {
  shouldFilter?: boolean
  label?: string
  /** The highlighted item, for lists that change by themselves. */
  value?: string
  onValueChange?: (value: string) => void
  /** As the focus goes back to where it was; cancelling the event leaves it where it is. */
  onCloseAutoFocus?: (event: Event) => void
}

/** The command palette in a dialog of its own, with larger rows. */
export function CommandDialog({
  shouldFilter,
  label = '命令菜单',
  value,
  onValueChange,
  onCloseAutoFocus,
  children,
  ...props
}: CommandDialogProps) {
  return (
    <Dialog {...props}>
      <DialogContent
        aria-describedby={undefined}
        onCloseAutoFocus={onCloseAutoFocus}
        className={cn(
          'top-[14dvh] translate-y-0 gap-0 overflow-hidden p-0',
          '[&>.panel-close]:top-[calc((var(--height-command-dialog-input)-var(--size-button-icon-small))/2)]',
        )}
      >
        <DialogTitle className="sr-only">{label}</DialogTitle>
        <Command
          shouldFilter={shouldFilter}
          label={label}
          {...(value !== undefined && { value, onValueChange })}
          className={cn(
            '[&_[data-command-input]]:h-command-dialog-input [&_[data-command-input]]:pr-12',
            '[&_[data-command-input]_svg]:size-command-dialog-icon [&_[cmdk-item]]:min-h-command-dialog-item',
            '[&_[cmdk-group-heading]]:font-medium [&_[cmdk-group-heading]]:text-muted-foreground',
          )}
        >
          {children}
        </Command>
      </DialogContent>
    </Dialog>
  )
}

/** The library names the active option only once somebody has pressed a key; Enter takes it from the start. */
function useNamedOption() {
  const field = useRef<HTMLDivElement>(null)
  const state = useCommandState(({ value, filtered }) => `${value} ${filtered.count}`)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another state has another active option
  useEffect(() => {
    const active = field.current?.closest('[cmdk-root]')?.querySelector('[cmdk-item][aria-selected=true]')
    if (active) field.current?.querySelector('input')?.setAttribute('aria-activedescendant', active.id)
  }, [state])
  return field
}

export function CommandInput({ className, ...props }: ComponentProps<typeof CommandPrimitive.Input>) {
  const field = useNamedOption()
  return (
    <div
      ref={field}
      data-command-input
      className="flex h-command-input shrink-0 items-center gap-2 border-b px-command-input-x"
    >
      <MagnifyingGlassIcon aria-hidden className="size-command-icon shrink-0 opacity-50" />
      <CommandPrimitive.Input
        className={cn(
          'h-full w-full min-w-0 bg-transparent text-control outline-none placeholder:text-muted-foreground',
          'disabled:cursor-not-allowed disabled:opacity-50',
          className,
        )}
        {...props}
      />
    </div>
  )
}
CommandInput.displayName = 'CommandInput'

export function CommandList({ className, label = '候选项', ...props }: ComponentProps<typeof CommandPrimitive.List>) {
  return (
    <CommandPrimitive.List
      label={label}
      className={cn('max-h-command-list overflow-y-auto overflow-x-hidden overscroll-contain', className)}
      {...props}
    />
  )
}
CommandList.displayName = 'CommandList'

export function CommandEmpty({ className, ...props }: ComponentProps<typeof CommandPrimitive.Empty>) {
  return (
    <CommandPrimitive.Empty
      className={cn('py-command-empty-y text-center text-muted-foreground text-sm', className)}
      {...props}
    />
  )
}
CommandEmpty.displayName = 'CommandEmpty'

export function CommandGroup({ className, ...props }: ComponentProps<typeof CommandPrimitive.Group>) {
  return (
    <CommandPrimitive.Group
      className={cn(
        'overflow-hidden p-menu-content text-foreground [&_[cmdk-group-heading]]:px-menu-item-x',
        '[&_[cmdk-group-heading]]:py-1.5 [&_[cmdk-group-heading]]:font-medium [&_[cmdk-group-heading]]:text-xs',
        '[&_[cmdk-group-heading]]:text-muted-foreground',
        className,
      )}
      {...props}
    />
  )
}
CommandGroup.displayName = 'CommandGroup'

/** For the eye only: a list of options may hold nothing but options and groups. */
export function CommandSeparator({ className, ...props }: ComponentProps<typeof CommandPrimitive.Separator>) {
  return <CommandPrimitive.Separator aria-hidden className={cn('h-separator bg-border', className)} {...props} />
}
CommandSeparator.displayName = 'CommandSeparator'

/** Without a value of its own, an item's text would be one, in whatever characters it is shown at the moment. */
type CommandItemProps = ComponentProps<typeof CommandPrimitive.Item> & { value: string }

export function CommandItem({ className, ...props }: CommandItemProps) {
  return (
    <CommandPrimitive.Item
      className={cn(
        'relative flex min-h-command-item cursor-default select-none items-center gap-menu-item-gap rounded-menu-item',
        'px-menu-item-x py-1 text-body outline-none data-[selected=true]:bg-accent',
        'data-[selected=true]:text-accent-foreground data-[disabled=true]:pointer-events-none',
        'data-[disabled=true]:opacity-50 [&_svg:not([class*=size-])]:size-menu-icon [&_svg]:shrink-0',
        className,
      )}
      {...props}
    />
  )
}
CommandItem.displayName = 'CommandItem'
