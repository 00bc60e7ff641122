/*
 * An icon-only button that starts a refresh; while isBusy holds it is disabled, so a second press
 * starts nothing, and the label serves as both accessible name and tooltip.
 */
import { Button, type ButtonProps } from '#client/ui/button.tsx'
import { RefreshIcon } from '#client/ui/refresh-icon.tsx'

interface RefreshButtonProps extends Pick<ButtonProps, 'variant' | 'className'> {
  label: string
  isBusy: boolean
  onPress: () => void
}

export const RefreshButton = ({ label, isBusy, onPress, variant = 'ghost', className }: RefreshButtonProps) => (
  <Button
    type="button"
    size="icon"
    variant={variant}
    aria-label={label}
    title={label}
    className={className}
    disabled={isBusy}
    onClick={onPress}
  >
    <RefreshIcon isBusy={isBusy} />
  </Button>
)
