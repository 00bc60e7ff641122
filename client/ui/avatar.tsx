import { cva, type VariantProps } from 'class-variance-authority'
import { Avatar as AvatarPrimitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from './cn.ts'

const avatarVariants = cva('relative flex shrink-0 overflow-hidden', {
  variants: {
    size: { sm: 'size-avatar-sm', md: 'size-avatar-md', default: 'size-avatar-default', xl: 'size-avatar-xl' },
    shape: { circle: 'rounded-avatar-circle', rounded: 'rounded-avatar-rounded' },
  },
  defaultVariants: { size: 'default', shape: 'circle' },
})

export function Avatar({
  className,
  size,
  shape,
  ...props
}: ComponentProps<typeof AvatarPrimitive.Root> & VariantProps<typeof avatarVariants>) {
  return <AvatarPrimitive.Root className={cn(avatarVariants({ size, shape }), className)} {...props} />
}
Avatar.displayName = 'Avatar'

export function AvatarImage({ className, ...props }: ComponentProps<typeof AvatarPrimitive.Image>) {
  return <AvatarPrimitive.Image className={cn('aspect-square size-full object-cover', className)} {...props} />
}
AvatarImage.displayName = 'AvatarImage'

export function AvatarFallback({ className, ...props }: ComponentProps<typeof AvatarPrimitive.Fallback>) {
  return (
    <AvatarPrimitive.Fallback
      className={cn(
        'flex size-full items-center justify-center rounded-[inherit] bg-muted font-medium text-foreground text-xs',
        'dark:bg-accent',
        className,
      )}
      {...props}
    />
  )
}
AvatarFallback.displayName = 'AvatarFallback'
