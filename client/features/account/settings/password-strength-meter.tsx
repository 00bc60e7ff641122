/*
 * Rates the typed password with passwordStrength and draws the score as four bars with a word
 * beside them. Nothing is shown for an empty password.
 */
import { cn } from '#client/ui/cn.ts'
import { passwordStrength } from '#domain/account/password-strength.ts'

/**
 * The score is the index, so the blank entry at 0 keeps the others in step with bars 1 to 4. A
 * score of 2 colours bars 1 and 2 with bg-warning/70, leaves 3 and 4 muted and says 一般.
 */
const levels = [
  { label: '', bar: '', text: '' },
  { label: '弱', bar: 'bg-destructive/70', text: 'text-destructive' },
  { label: '一般', bar: 'bg-warning/70', text: 'text-warning' },
  { label: '较强', bar: 'bg-warning', text: 'text-warning' },
  { label: '强', bar: 'bg-success', text: 'text-success' },
]

export function PasswordStrengthMeter({ password }: { password: string }) {
  if (password === '') return null
  const strength = passwordStrength(password)
  const level = levels[strength]
  return (
    <div className="grid gap-1">
      <div aria-hidden className="flex gap-1">
        {[1, 2, 3, 4].map((bar) => (
          <span key={bar} className={cn('h-1 flex-1 rounded-pill', bar <= strength ? level?.bar : 'bg-muted')} />
        ))}
      </div>
      <p className="text-xs">
        密码强度：<span className={level?.text}>{level?.label}</span>
      </p>
    </div>
  )
}
