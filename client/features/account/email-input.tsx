/*
 * An email field that proposes full addresses while somebody types. Each change goes to the owner
 * and through suggestEmails, whose result becomes the list of offers; choosing one hands the full
 * address to the owner and empties the list. The owner keeps the value, while the field keeps only
 * the offers, the marked row and the timer that closes the list.
 */
import { type ComponentProps, useRef, useState } from 'react'
import { Input } from '#client/ui/input.tsx'

/** By how common they are among our users. */
const EmailDomainSuggestions = [
  'qq.com',
  '163.com',
  '126.com',
  'sina.com',
  'foxmail.com',
  '139.com',
  'yeah.net',
  'gmail.com',
  'outlook.com',
  'aliyun.com',
]

export function suggestEmails(typed: string): string[] {
  if (!typed.includes('@')) return []
  const [name = '', domain = ''] = typed.split('@')
  const fitting = EmailDomainSuggestions.filter((known) => known.startsWith(domain) && known !== domain)
  return (name && domain ? fitting : EmailDomainSuggestions).map((known) => `${name}@${known}`)
}

/** The service checks the address in full; its rules would bring the whole validation library to the way in. */
export const looksLikeEmail = (typed: string): boolean => /^\S+@\S+$/.test(typed.trim())

interface EmailInputProps extends Pick<ComponentProps<'input'>, 'aria-invalid' | 'aria-describedby'> {
  id: string
  value: string
  onChange: (value: string) => void
}

/** Offers to complete the address; arrow keys and Enter choose as well as a press. */
export function EmailInput({ id, value, onChange, ...props }: EmailInputProps) {
  const [offers, setOffers] = useState<string[]>([])
  const [marked, setMarked] = useState(-1)
  // The pending close after the field lost the focus; coming back in time cancels it.
  const leaving = useRef<ReturnType<typeof setTimeout>>(undefined)
  // At most five offers are drawn, and the keys below count within these, not within the full
  // list.
  const shown = offers.slice(0, 5)

  const offer = (next: string[]) => {
    setOffers(next)
    // The mark is an index into the old list and would point at another address in the new one.
    setMarked(-1)
  }
  const take = (address: string) => {
    onChange(address)
    offer([])
  }
  return (
    <div className="relative">
      <Input
        {...props}
        id={id}
        type="email"
        autoComplete="username"
        placeholder="请输入邮箱地址"
        required
        role="combobox"
        aria-expanded={shown.length > 0}
        aria-controls={`${id}-offers`}
        aria-autocomplete="list"
        aria-activedescendant={marked >= 0 ? `${id}-offer-${marked}` : undefined}
        value={value}
        onChange={(event) => {
          onChange(event.target.value)
          offer(suggestEmails(event.target.value))
        }}
        onFocus={() => clearTimeout(leaving.current)}
        onBlur={() => {
          // The list outlives the focus by 200 ms, so a short loss of focus does not close it.
          leaving.current = setTimeout(() => offer([]), 200)
        }}
        onKeyDown={(event) => {
          // With no list open, all keys keep their usual effect.
          if (shown.length === 0) return
          // Undefined while nothing is marked (−1), so Enter then falls through and can submit the
          // form.
          const address = shown[marked]
          // Wraps at the end: with five rows, row 4 leads to (4 + 1) % 5 = 0.
          if (event.key === 'ArrowDown') setMarked((marked + 1) % shown.length)
          else if (event.key === 'ArrowUp') setMarked((marked - 1 + shown.length) % shown.length)
          else if (event.key === 'Escape') offer([])
          else if (event.key === 'Enter' && address) take(address)
          else return
          // Reached only by keys that were used here; it keeps the arrows from moving the caret
          // and Enter from submitting the form.
          event.preventDefault()
        }}
      />
      {shown.length > 0 && (
        <div
          id={`${id}-offers`}
          role="listbox"
          aria-label="邮箱建议"
          className="absolute inset-x-0 top-full z-10 mt-1 overflow-hidden rounded-overlay border bg-popover p-1 text-popover-foreground shadow-overlay"
        >
          {shown.map((address, index) => (
            // biome-ignore lint/a11y/useFocusableInteractive: the field keeps the focus and names the marked option
            <div
              key={address}
              id={`${id}-offer-${index}`}
              role="option"
              aria-selected={index === marked}
              className="cursor-default truncate rounded-button px-2.5 py-1.5 text-sm hover:bg-accent aria-selected:bg-accent"
              onMouseDown={(event) => {
                // Stops the press from taking the focus out of the field, so no blur follows and
                // typing can go on.
                event.preventDefault()
                take(address)
              }}
            >
              {address}
            </div>
          ))}
        </div>
      )}
    </div>
  )
}
