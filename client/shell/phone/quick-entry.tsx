import { CameraIcon } from '@phosphor-icons/react/Camera'
import { NotePencilIcon } from '@phosphor-icons/react/NotePencil'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { useEffect, useState } from 'react'
import { useNavigate } from 'react-router'
import { reportError } from '#client/core/errors/report.ts'
import { photoFrom } from '#client/core/files/upload.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { cn } from '#client/ui/cn.ts'
import { journalEntriesApi } from '#domain/bookkeeping/api.ts'
import { isUserCancellation } from '#domain/failures.ts'
import { hasQuickEntry } from '#domain/phone/navigation.ts'
import { useAddress } from '../address.tsx'
import { handToAssistant } from '../assistant/handed-files.ts'
import { useTabStore } from '../tabs/tab-store.ts'
import { onCloseGesture } from './step-back.ts'

/** The first one stands nearest to the thumb. */
const QuickEntryActions = [
  { label: '新建凭证', to: '/journal-entries/new', icon: NotePencilIcon },
  { label: 'AI 智能记账', to: '/agent', icon: SparkleIcon, isForAI: true },
  { label: '拍照识别发票', to: '/agent', icon: CameraIcon, isForAI: true, needsPhoto: true },
]

/** Not for those who can't make vouchers, and not where something typed waits to be saved. */
export function useQuickEntry(): boolean {
  const { pathname } = useAddress()
  const isUnsaved = useTabStore(({ dirtyTabs, activeTabId }) => activeTabId !== null && dirtyTabs.has(activeTabId))
  const mayCreate = usePermissions().may(journalEntriesApi.create)
  return mayCreate && !isUnsaved && hasQuickEntry(pathname)
}

/** Escape is also what a phone's way back sends. */
function useWayBack(isOpen: boolean, close: () => void) {
  useEffect(() => {
    if (!isOpen) return
    const hear = (event: KeyboardEvent) => {
      if (event.key !== 'Escape' || event.defaultPrevented) return
      event.preventDefault()
      close()
    }
    document.addEventListener('keydown', hear)
    const forget = onCloseGesture(close)
    return () => {
      document.removeEventListener('keydown', hear)
      forget?.()
    }
  }, [isOpen, close])
}

interface MobileQuickEntryProps {
  className?: string
  /** With its name beside it, where there is room. */
  isWide?: boolean
}

/** Three ways to a new voucher. Its button floats over no page: there it would lie on amounts, which end at the right. */
export function MobileQuickEntry({ className, isWide = false }: MobileQuickEntryProps) {
  const [isOpen, setOpen] = useState(false)
  const [close] = useState(() => () => setOpen(false))
  const navigate = useNavigate()
  const { canUseAI } = usePermissions()
  useWayBack(isOpen, close)

  /** Browsers open the camera only in the tap itself. */
  const photograph = async (): Promise<boolean> => {
    try {
      handToAssistant([await photoFrom('camera')])
      return true
    } catch (error) {
      if (!isUserCancellation(error)) reportError(error, { action: '拍照' })
      return false
    }
  }
  const begin = async ({ to, needsPhoto }: (typeof QuickEntryActions)[number]) => {
    close()
    if (!needsPhoto || (await photograph())) void navigate(to)
  }
  return (
    <div className={cn('relative flex items-center justify-center', className)}>
      {isOpen && (
        <>
          <div aria-hidden className="fixed inset-0 z-20 bg-scrim" onClick={close} />
          <ul
            className={cn(
              'absolute bottom-full z-20 flex w-52 flex-col-reverse gap-2',
              isWide ? 'left-2 mb-1' : 'left-1/2 mb-4 -translate-x-1/2',
            )}
          >
            {QuickEntryActions.filter(({ isForAI }) => canUseAI || !isForAI).map((action) => (
              <li key={action.label}>
                <button
                  type="button"
                  onClick={() => void begin(action)}
                  className="focus-ring flex h-13 w-full items-center gap-3 rounded-card bg-popover px-4 text-base shadow-lg"
                >
                  <action.icon aria-hidden className="size-5 text-primary" />
                  {action.label}
                </button>
              </li>
            ))}
          </ul>
        </>
      )}
      <button
        type="button"
        aria-label={isOpen ? '关闭' : '快速记账'}
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        className={cn(
          'focus-ring z-20 flex items-center justify-center gap-2 transition-colors duration-standard',
          isWide ? 'h-11 w-full rounded-button font-medium text-sm' : 'size-11 rounded-full sideways:size-9',
          isOpen ? 'bg-popover text-muted-foreground' : 'bg-primary/10 text-primary',
        )}
      >
        <PlusIcon
          aria-hidden
          className={cn(
            'motion-safe:transition-transform motion-safe:duration-standard',
            isWide ? 'size-5' : 'size-6',
            isOpen && 'rotate-45',
          )}
        />
        {isWide && (isOpen ? '关闭' : '快速记账')}
      </button>
    </div>
  )
}
