/*
 * A text field for one-time codes that passes on what cleanDigits leaves of the input, so its
 * owner holds the cleaned value, and a test for whether such a code is complete.
 */
import type { ComponentProps } from 'react'
import { Input } from '#client/ui/input.tsx'
import { cleanDigits, TOTP_LENGTH } from '#domain/account/second-factor.ts'

interface CodeInputProps extends Omit<ComponentProps<typeof Input>, 'value' | 'onChange'> {
  value: string
  onChange: (digits: string) => void
}

/** Six digits, however they are typed or pasted. */
export const CodeInput = ({ onChange, ...props }: CodeInputProps) => (
  <Input
    inputMode="numeric"
    autoComplete="one-time-code"
    className="tabular-nums tracking-widest placeholder:tracking-normal"
    onChange={(event) => onChange(cleanDigits(event.target.value))}
    {...props}
  />
)

/**
 * Compares the length alone, so it expects a value that CodeInput has already cleaned.
 */
export const isWholeCode = (code: string): boolean => code.length === TOTP_LENGTH
