import type { Icon } from '@phosphor-icons/react'
import { Button, type ButtonProps } from './button.tsx'
import { useIsMobile } from './use-is-mobile.ts'

/** What a page can do, beside its filters. On phones the icon is enough, and leaves the search its room. */
export function PageAction({ icon: ActionIcon, label, ...props }: ButtonProps & { icon: Icon; label: string }) {
  const isMobile = useIsMobile()
  return (
    <Button type="button" size={isMobile ? 'icon' : 'default'} aria-label={isMobile ? label : undefined} {...props}>
      <ActionIcon aria-hidden />
      {!isMobile && label}
    </Button>
  )
}
