import type { ComponentProps } from 'react'
import { Input } from '#client/ui/input.tsx'
import { cleanSecondFactor } from '#domain/account/second-factor.ts'

interface SecondFactorInputProps extends Omit<ComponentProps<typeof Input>, 'value' | 'onChange'> {
  value: string
  onChange: (code: string) => void
}

/** For the app's six digits or a recovery code, as it was typed or pasted. */
export const SecondFactorInput = ({ onChange, ...props }: SecondFactorInputProps) => (
  <Input
    autoFocus
    autoComplete="one-time-code"
    autoCapitalize="none"
    spellCheck={false}
    placeholder="输入 6 位动态码或恢复码"
    onChange={(event) => onChange(cleanSecondFactor(event.target.value))}
    {...props}
  />
)
