import { cn } from '#client/ui/cn.ts'

// Gradients in place of a mask and of blurs, which take ten times as long to draw without a graphics card.
const glow =
  'absolute size-[40rem] bg-[radial-gradient(closest-side,hsl(var(--primary)/0.04)_50%,transparent)] motion-safe:animate-drift'

const dots =
  'absolute inset-0 bg-[linear-gradient(to_right,hsl(var(--background)),transparent_70%),radial-gradient(hsl(var(--border))_1px,transparent_1px)] bg-size-[auto,1.25rem_1.25rem] opacity-40'

/** Dots and two faint glows behind the hero's words. */
export const HeroBackdrop = () => (
  <div aria-hidden className="pointer-events-none absolute inset-0 overflow-hidden">
    <span className={dots} />
    <span className={cn(glow, '-top-64 -left-64')} />
    <span style={{ animationDelay: '-7s' }} className={cn(glow, 'top-48 -right-16')} />
  </div>
)
