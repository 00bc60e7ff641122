import { cn } from '#client/ui/cn.ts'

const glow = 'absolute size-[32rem] rounded-pill bg-primary/4 blur-3xl motion-safe:animate-drift'

/** Dots and two faint glows behind the hero's words. */
export const HeroBackdrop = () => (
  <div aria-hidden className="pointer-events-none absolute inset-0 overflow-hidden">
    <span className="absolute inset-0 bg-[radial-gradient(hsl(var(--border))_1px,transparent_1px)] bg-size-[1.25rem_1.25rem] opacity-40 mask-l-from-30%" />
    <span className={cn(glow, '-top-48 -left-48')} />
    <span style={{ animationDelay: '-7s' }} className={cn(glow, 'top-64 right-0')} />
  </div>
)
