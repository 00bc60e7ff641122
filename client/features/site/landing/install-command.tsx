/*
 * Shows the npm command for installing the command line tool, with a button that copies it. The
 * package name comes from the settings and the labels from the page; useCopied does the copying
 * and tells whether to show the icon and label for success.
 */
import { CheckIcon } from '@phosphor-icons/react/Check'
import { CopyIcon } from '@phosphor-icons/react/Copy'
import { npmPackage } from '#client/core/settings.ts'
import { ControlButton } from '#client/ui/control.tsx'
import { useCopied } from '../use-copied.ts'

export interface InstallLabels {
  installLabel: string
  copyLabel: string
  copiedLabel: string
  copyAria: string
}

/**
 * The command is written twice, once in coloured pieces for the eye and once as a plain string for
 * the clipboard. A change to one has to be made in the other.
 */
export function InstallCommand({ installLabel, copyLabel, copiedLabel, copyAria }: InstallLabels) {
  const { isCopied, copy } = useCopied(2000)
  // Without a package name nothing is drawn. This has to come after useCopied, as React needs the
  // same hooks on each render.
  if (!npmPackage) return null
  // The capital letter matters: JSX would take a lower-case name for an HTML tag.
  const Drawing = isCopied ? CheckIcon : CopyIcon
  return (
    <div className="dark flex h-9 min-w-0 max-w-full items-center gap-3 rounded-control-web bg-card pr-1 pl-3 text-foreground text-xs max-md:h-12">
      <span className="whitespace-nowrap text-muted-foreground max-xl:hidden">{installLabel}</span>
      <code
        // biome-ignore lint/a11y/noNoninteractiveTabindex: on narrow screens the keyboard scrolls it
        tabIndex={0}
        className="focus-ring min-w-0 flex-1 overflow-x-auto whitespace-nowrap font-mono [scrollbar-width:none]"
      >
        <span className="text-success">npm</span> <span>install -g</span>{' '}
        <span className="text-primary">{npmPackage}@latest</span>
      </code>
      <ControlButton
        aria-label={copyAria}
        onClick={() => void copy(`npm install -g ${npmPackage}@latest`)}
        className="flex h-7 items-center gap-1 whitespace-nowrap rounded-control-web px-2 hover:bg-accent"
      >
        <Drawing aria-hidden className="size-3.5" />
        {isCopied ? copiedLabel : copyLabel}
      </ControlButton>
    </div>
  )
}
