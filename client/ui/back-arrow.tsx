import { ArrowLeftIcon } from '@phosphor-icons/react/ArrowLeft'
import { Button } from './button.tsx'
import { cn } from './cn.ts'
import { useIsMobile } from './use-is-mobile.ts'

interface BackArrowProps {
  /** Where it leads: "返回发票台账". */
  label: string
  className?: string
  onClick: () => void
}

/** A page's own way back, at the left of its first line. Phones and tablets have one in their header. */
export function BackArrow({ label, className, onClick }: BackArrowProps) {
  if (useIsMobile()) return null
  return (
    <Button
      type="button"
      variant="ghost"
      size="icon"
      className={cn('-ml-2', className)}
      aria-label={label}
      title={label}
      onClick={onClick}
    >
      <ArrowLeftIcon aria-hidden />
    </Button>
  )
}
