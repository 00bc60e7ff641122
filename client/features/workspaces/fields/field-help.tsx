/*
 * Lays out the help for one field inside a HelpTip, from the title down to an optional link for
 * further reading. The label names the tip, while the title heads its content.
 */
import { ArrowSquareOutIcon } from '@phosphor-icons/react/ArrowSquareOut'
import { HelpTip } from '#client/ui/help-tip.tsx'

/**
 * Title and description are required; a missing example, list or link leaves no gap, as its markup
 * is not drawn.
 */
export interface FieldHelpContent {
  title: string
  description: string
  example?: string
  /**
   * Lines must differ from one another, because each serves as its own React key.
   */
  list?: readonly string[]
  /**
   * Opens in a new tab, so a half-filled form stays as it is.
   */
  link?: { text: string; url: string }
}

interface FieldHelpProps extends FieldHelpContent {
  /** The field's name. */
  label: string
}

/** Explains a field beside its name: what it is for, how it looks, where to read on. */
export const FieldHelp = ({ label, title, description, example, list = [], link }: FieldHelpProps) => (
  <HelpTip label={label}>
    <p className="font-semibold">{title}</p>
    <p className="text-muted-foreground">{description}</p>
    {example && (
      <p>
        示例: <code className="rounded-skeleton bg-muted px-1 py-0.5 text-xs">{example}</code>
      </p>
    )}
    {list.length > 0 && (
      <ul className="grid gap-1 text-muted-foreground">
        {list.map((line) => (
          <li key={line} className="flex gap-1.5">
            <span aria-hidden>•</span>
            <span>{line}</span>
          </li>
        ))}
      </ul>
    )}
    {link && (
      <a
        href={link.url}
        target="_blank"
        rel="noopener noreferrer"
        className="focus-ring inline-flex items-center gap-1 text-primary hover:underline"
      >
        {link.text}
        <ArrowSquareOutIcon aria-hidden className="size-3.5" />
      </a>
    )}
  </HelpTip>
)
