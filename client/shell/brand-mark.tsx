/*
 * Draws the brand's picture, with its name beside it when `showName` is set. The name is also the
 * picture's alternative text, so it stays available when only the picture is shown.
 */
import { cn } from '#client/ui/cn.ts'

export const BrandAsset = { chineseName: 'Zelmora', markPath: '/zelmora.png' } as const

interface BrandMarkProps {
  variant?: 'standard' | 'icon' | 'compact' | 'dark'
  className?: string
  imageClassName?: string
  nameClassName?: string
  showName?: boolean
  name?: string
}

/**
 * `compact` gives a `size-6` picture and any other variant `size-8`; `imageClassName` and
 * `nameClassName` reach the inner elements, `className` the whole.
 */
export function BrandMark({
  variant = 'standard',
  className,
  imageClassName,
  nameClassName,
  showName = false,
  name = BrandAsset.chineseName,
}: BrandMarkProps) {
  return (
    <span className={cn('inline-flex shrink-0 items-center gap-2', className)}>
      <img
        src={BrandAsset.markPath}
        alt={name}
        fetchPriority="high"
        className={cn('object-contain', variant === 'compact' ? 'size-6' : 'size-8', imageClassName)}
      />
      {showName && <span className={cn('truncate font-bold', nameClassName)}>{name}</span>}
    </span>
  )
}
