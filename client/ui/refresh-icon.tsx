import { ArrowClockwiseIcon } from '@phosphor-icons/react/ArrowClockwise'
import { cn } from './cn.ts'

/** Turns while what its button has asked for is under way. */
export const RefreshIcon = ({ isBusy }: { isBusy: boolean }) => (
  <ArrowClockwiseIcon aria-hidden className={cn(isBusy && 'motion-safe:animate-spin')} />
)
