import { type Tone, ToneBadge } from './badge.tsx'

/** A state with a colour asks for something; what most records end in is plain text. */
export const StateText = ({ label, tone }: { label: string; tone?: Tone }) =>
  tone ? (
    <ToneBadge tone={tone} className="shrink-0">
      {label}
    </ToneBadge>
  ) : (
    <span className="shrink-0 text-muted-foreground text-xs">{label}</span>
  )
