import type { Icon } from '@phosphor-icons/react'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { Button, type ButtonProps } from './button.tsx'
import { useIsMobile } from './use-is-mobile.ts'

/**
 * What a page can do, beside its filters. On phones a sign alone leaves the search its room; but of main acts only "+"
 * explains itself, so the others keep their word there.
 */
export function PageAction({ icon: ActionIcon, label, ...props }: ButtonProps & { icon: Icon; label: string }) {
  const isMobile = useIsMobile()
  const isSign = isMobile && (props.variant === 'outline' || ActionIcon === PlusIcon)
  return (
    <Button type="button" size={isSign ? 'icon' : 'default'} aria-label={isSign ? label : undefined} {...props}>
      {isMobile === isSign && <ActionIcon aria-hidden />}
      {!isSign && label}
    </Button>
  )
}
