/*
 * Adds a button to the shared text field that switches its content between hidden and readable.
 * The state is local, so a fresh mount starts hidden.
 */
import { EyeIcon } from '@phosphor-icons/react/Eye'
import { EyeSlashIcon } from '@phosphor-icons/react/EyeSlash'
import { type ComponentProps, useState } from 'react'
import { cn } from '#client/ui/cn.ts'
import { Input } from '#client/ui/input.tsx'

interface PasswordInputProps extends Omit<ComponentProps<typeof Input>, 'type'> {
  /**
   * Names the secret in the button's label: the default gives 显示密码 while hidden and 隐藏密码 while
   * shown.
   */
  what?: string
}

/** A field for a password, or another secret, whose text can be shown; the button stands outside the tab order. */
export function PasswordInput({ what = '密码', className, ...props }: PasswordInputProps) {
  const [isShown, setShown] = useState(false)
  const Eye = isShown ? EyeSlashIcon : EyeIcon
  // pr-11 keeps typed text clear of the w-11 button; the caller's classes are merged after it.
  return (
    <div className="relative">
      <Input type={isShown ? 'text' : 'password'} className={cn('pr-11', className)} {...props} />
      <button
        type="button"
        tabIndex={-1}
        aria-label={`${isShown ? '隐藏' : '显示'}${what}`}
        onClick={() => setShown(!isShown)}
        className="absolute inset-y-0 right-0 flex w-11 items-center justify-center text-muted-foreground hover:text-foreground"
      >
        <Eye aria-hidden className="size-4" />
      </button>
    </div>
  )
}
