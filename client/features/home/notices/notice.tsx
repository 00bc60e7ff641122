import type { Icon } from '@phosphor-icons/react'
import { XIcon } from '@phosphor-icons/react/X'
import type { ReactNode } from 'react'
import { Link } from 'react-router'
import { canOpen } from '#client/shell/menus/menu.ts'
import { useNavContext } from '#client/shell/menus/use-nav-context.ts'
import { Button, type ButtonProps } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'

const tones = { info: 'text-info', warning: 'text-warning', destructive: 'text-destructive' }

interface NoticeProps {
  tone: keyof typeof tones
  icon: Icon
  title: string
  /** Stand directly behind the title. */
  badges?: ReactNode
  text: ReactNode
  /** A second line, where there is more to say. */
  more?: ReactNode
  /** What can be done about it. */
  children?: ReactNode
  onDismiss?: () => void
}

/**
 * One of the things that somebody should know today: at most two lines, so that six of them leave room for the work.
 * Where another one in its frame can be closed, its buttons end at the same edge as those beside that cross.
 */
export const Notice = ({ tone, icon: NoticeIcon, title, badges, text, more, children, onDismiss }: NoticeProps) => (
  <div
    role="status"
    data-closable={onDismiss && ''}
    className="flex flex-wrap items-center gap-x-2.5 gap-y-1 py-1.5 pr-2 pl-table-cell-x text-sm"
  >
    <NoticeIcon aria-hidden weight="duotone" className={cn('size-icon shrink-0', tones[tone])} />
    <div className="min-w-0 flex-1 basis-64">
      <div className="flex flex-wrap items-center gap-x-2">
        <p className={cn('font-medium', tone === 'destructive' && 'text-destructive')}>{title}</p>
        {badges}
        <p className="min-w-0 text-muted-foreground text-xs">{text}</p>
      </div>
      {more && <div className="text-muted-foreground text-xs">{more}</div>}
    </div>
    <div className={cn('ml-auto flex items-center gap-1.5', !onDismiss && 'md:group-has-data-closable/notices:mr-8.5')}>
      {children}
      {onDismiss && (
        <Button type="button" variant="ghost" size="icon-sm" aria-label="关闭" onClick={onDismiss}>
          <XIcon aria-hidden className="text-muted-foreground" />
        </Button>
      )}
    </div>
  </div>
)

interface NoticeActProps extends Pick<ButtonProps, 'variant' | 'disabled'> {
  isQuiet?: boolean
  onPress: () => void
  children: ReactNode
}

export const NoticeAct = ({ isQuiet, onPress, ...props }: NoticeActProps) => (
  <Button type="button" variant={isQuiet ? 'ghost' : 'outline'} size="sm" onClick={onPress} {...props} />
)

/** Leads to where it gets done, for those who may go there. */
export function NoticeLink({ to, children }: { to: string; children: ReactNode }) {
  const visitor = useNavContext()
  return (
    canOpen(to, visitor) && (
      <Button asChild variant="outline" size="sm">
        <Link to={to}>{children}</Link>
      </Button>
    )
  )
}
