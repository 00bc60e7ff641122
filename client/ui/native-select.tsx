import { CaretDownIcon } from '@phosphor-icons/react/CaretDown'
import type { ComponentProps } from 'react'
import { cn } from './cn.ts'
import { ControlSelect } from './control.tsx'

/** The browser's own list in the kit's frame: quick to draw where many stand side by side. */
export const NativeSelect = ({ className, ...props }: ComponentProps<typeof ControlSelect>) => (
  <span className={cn('relative', className)}>
    <ControlSelect
      className="field-frame h-control w-full appearance-none truncate rounded-control-web bg-background pr-7 pl-control-x text-control"
      {...props}
    />
    <CaretDownIcon
      aria-hidden
      className="pointer-events-none absolute top-1/2 right-2 size-icon -translate-y-1/2 opacity-50"
    />
  </span>
)
