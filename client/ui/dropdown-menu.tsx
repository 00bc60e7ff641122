import { CheckIcon } from '@phosphor-icons/react/Check'
import { DropdownMenu as MenuPrimitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from './cn.ts'
import { insetRow, menuPanel, menuRow } from './menu-styles.ts'

export const DropdownMenu = MenuPrimitive.Root
export const DropdownMenuTrigger = MenuPrimitive.Trigger
export const DropdownMenuGroup = MenuPrimitive.Group

/** A page or panel that the chosen item has opened keeps the focus that it took. */
const leaveTakenFocus = (event: Event) => document.activeElement !== document.body && event.preventDefault()

export function DropdownMenuContent({
  className,
  sideOffset = 4,
  ...props
}: ComponentProps<typeof MenuPrimitive.Content>) {
  return (
    <MenuPrimitive.Portal>
      <MenuPrimitive.Content
        sideOffset={sideOffset}
        collisionPadding={8}
        className={cn(
          menuPanel,
          'max-h-(--radix-dropdown-menu-content-available-height) overflow-y-auto overflow-x-hidden',
          'origin-(--radix-dropdown-menu-content-transform-origin)',
          className,
        )}
        onCloseAutoFocus={leaveTakenFocus}
        {...props}
      />
    </MenuPrimitive.Portal>
  )
}
DropdownMenuContent.displayName = 'DropdownMenuContent'

export function DropdownMenuItem({
  className,
  inset,
  ...props
}: ComponentProps<typeof MenuPrimitive.Item> & { inset?: boolean }) {
  return <MenuPrimitive.Item className={cn(menuRow, inset && insetRow, className)} {...props} />
}
DropdownMenuItem.displayName = 'DropdownMenuItem'

export function DropdownMenuCheckboxItem({
  className,
  children,
  ...props
}: ComponentProps<typeof MenuPrimitive.CheckboxItem>) {
  return (
    <MenuPrimitive.CheckboxItem className={cn(menuRow, insetRow, className)} {...props}>
      <span className="absolute left-menu-item-x flex size-menu-indicator items-center justify-center">
        <MenuPrimitive.ItemIndicator>
          <CheckIcon className="size-menu-indicator" />
        </MenuPrimitive.ItemIndicator>
      </span>
      {children}
    </MenuPrimitive.CheckboxItem>
  )
}
DropdownMenuCheckboxItem.displayName = 'DropdownMenuCheckboxItem'

export function DropdownMenuLabel({
  className,
  inset,
  ...props
}: ComponentProps<typeof MenuPrimitive.Label> & { inset?: boolean }) {
  return (
    <MenuPrimitive.Label
      className={cn(
        'flex min-h-menu-item items-center px-menu-item-x font-semibold text-sm',
        inset && insetRow,
        className,
      )}
      {...props}
    />
  )
}
DropdownMenuLabel.displayName = 'DropdownMenuLabel'

export function DropdownMenuSeparator({ className, ...props }: ComponentProps<typeof MenuPrimitive.Separator>) {
  return (
    <MenuPrimitive.Separator
      className={cn('-mx-menu-content my-menu-content h-separator bg-border', className)}
      {...props}
    />
  )
}
DropdownMenuSeparator.displayName = 'DropdownMenuSeparator'
