import { cva, type VariantProps } from 'class-variance-authority'
import { ToggleGroup as ToggleGroupPrimitive, Toggle as TogglePrimitive } from 'radix-ui'
import { type ComponentProps, createContext, use } from 'react'
import { cn } from './cn.ts'

const toggleVariants = cva(
  [
    'focus-ring inline-flex shrink-0 items-center justify-center gap-toggle-gap rounded-toggle font-medium text-sm',
    'transition-colors duration-micro hover:bg-muted hover:text-muted-foreground',
    'data-[state=on]:bg-accent data-[state=on]:text-accent-foreground disabled:pointer-events-none disabled:opacity-50',
    '[&_svg]:pointer-events-none [&_svg]:size-toggle-icon [&_svg]:shrink-0',
  ],
  {
    variants: {
      variant: {
        default: 'bg-transparent',
        outline: 'border border-input/60 bg-transparent hover:bg-accent hover:text-accent-foreground',
      },
      size: {
        default: 'h-toggle-default min-w-toggle-default px-toggle-x-default',
        sm: 'h-toggle-small min-w-toggle-small px-toggle-x-small',
        lg: 'h-toggle-large min-w-toggle-large px-toggle-x-large',
      },
    },
    defaultVariants: { variant: 'default', size: 'default' },
  },
)
type ToggleLook = VariantProps<typeof toggleVariants>

export function Toggle({
  className,
  variant,
  size,
  ...props
}: ComponentProps<typeof TogglePrimitive.Root> & ToggleLook) {
  return <TogglePrimitive.Root className={cn(toggleVariants({ variant, size }), className)} {...props} />
}
Toggle.displayName = 'Toggle'

const GroupLook = createContext<ToggleLook>({})

export function ToggleGroup({
  className,
  variant,
  size,
  children,
  ...props
}: ComponentProps<typeof ToggleGroupPrimitive.Root> & ToggleLook) {
  return (
    <ToggleGroupPrimitive.Root
      className={cn('flex items-center justify-center gap-toggle-group-gap', className)}
      {...props}
    >
      <GroupLook value={{ variant, size }}>{children}</GroupLook>
    </ToggleGroupPrimitive.Root>
  )
}
ToggleGroup.displayName = 'ToggleGroup'

/** A toggle of a group; the group's look, where it sets one, wins over the item's own. */
export function ToggleGroupItem({
  className,
  variant,
  size,
  ...props
}: ComponentProps<typeof ToggleGroupPrimitive.Item> & ToggleLook) {
  const group = use(GroupLook)
  const look = { variant: group.variant ?? variant, size: group.size ?? size }
  return <ToggleGroupPrimitive.Item className={cn(toggleVariants(look), className)} {...props} />
}
ToggleGroupItem.displayName = 'ToggleGroupItem'
