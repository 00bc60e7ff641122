/*
 * Listens for blocked acts and shows the latest one as an alert dialog. A request passes from the
 * registered handler into pending, is matched to its entry by code, and is shown by OpenDialog,
 * which either follows a link or runs the repair. A successful repair updates the workspace,
 * closes the dialog and repeats the act, in that order. After a failure the dialog stays open for
 * another try.
 */
import { useEffect, useState } from 'react'
import { useNavigate } from 'react-router'
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '#client/ui/alert-dialog.tsx'
import { Label } from '#client/ui/label.tsx'
import { RadioGroup, RadioGroupItem } from '#client/ui/radio-group.tsx'
import { type BlockerEntry, blockerEntryFor } from '#domain/blockers.ts'
import type { Workspace } from '#domain/workspaces/api.ts'
import { type BlockerRequest, registerBlockerFixHandler } from '../errors/blocker-slot.ts'
import { reportError, showSuccess } from '../errors/report.ts'
import { BlockerFixActions } from './tax-location.ts'
import { useWorkspace } from './workspace-provider.tsx'

const SETTINGS_PATH = '/settings/workspace/general'

/**
 * Prefers a message that contains Chinese characters, then the entry's fallback, then the message
 * as it came. The hint follows after exactly one added full stop, or none if the text ends in one.
 */
function bodyText(entry: BlockerEntry, message: string, location: string | null): string {
  const text = /[\u4e00-\u9fff]/.test(message) ? message : (entry.messageFallback ?? message)
  return `${text}${text.endsWith('。') ? '' : '。'}${entry.hint(location)}`
}

/** Explains why the workspace isn't ready for an act, and repairs it in one click or leads to where that is done. */
export function BlockerFixDialog() {
  const { currentWorkspace } = useWorkspace()
  const presentType = currentWorkspace?.city_maintenance_tax_location_type || 'urban'
  // The number serves as the key of the open dialog. If a request arrives while number 1 is
  // pending, it becomes number 2, and OpenDialog starts afresh with its own selection and busy
  // state.
  const [pending, setPending] = useState<{ request: BlockerRequest; number: number } | null>(null)

  // Registered once for the life of the component. The updater form reads the present state, so
  // the handler needs no dependencies; what the registration returns is the effect's cleanup.
  useEffect(
    () =>
      registerBlockerFixHandler((request) =>
        setPending((previous) => ({ request, number: (previous?.number ?? 0) + 1 })),
      ),
    [],
  )

  const entry = pending && blockerEntryFor(pending.request.code)
  // A code without an entry stays in pending but shows nothing.
  if (!pending || !entry) return null
  return (
    <OpenDialog
      key={pending.number}
      request={pending.request}
      entry={entry}
      workspace={currentWorkspace}
      presentType={presentType}
      // An obstacle that came up while the last one was being repaired stays.
      close={() => setPending((present) => (present === pending ? null : present))}
    />
  )
}

interface OpenDialogProps {
  request: BlockerRequest
  entry: BlockerEntry
  workspace: Workspace | null
  presentType: string
  close: () => void
}

function OpenDialog({ request, entry, workspace, presentType, close }: OpenDialogProps) {
  const [locationType, setLocationType] = useState(presentType)
  const { isBusy, repair } = useRepair(request, workspace, close)
  const navigate = useNavigate()
  const location = workspace?.tax_location_label || null
  // Only this code needs a place to confirm. With an empty or missing label the button leads to
  // the settings instead of sending a confirmation.
  const hasNothingToConfirm = request.code === 'TAX_LOCATION_CONFIRMATION_REQUIRED' && !location
  const isLink = entry.kind === 'navigate' || hasNothingToConfirm
  const action = request.action || undefined

  // Closes first, so the dialog doesn't stand over the settings page. The blocked act isn't
  // repeated.
  const followLink = () => {
    close()
    void navigate(entry.settingsPath ?? SETTINGS_PATH)
  }
  const label = isLink ? (entry.navigateLabel ?? '去工作区设置') : entry.fixLabel?.(action)

  // Requests to close, such as the Escape key, are ignored while a repair runs, in step with the
  // disabled buttons.
  return (
    <AlertDialog open onOpenChange={(isOpen) => !isOpen && !isBusy && close()}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>{entry.title(action)}</AlertDialogTitle>
          <AlertDialogDescription>{bodyText(entry, request.message, location)}</AlertDialogDescription>
          {entry.choices && (
            <RadioGroup
              aria-label="城建税纳税人所在地类型"
              className="py-2 text-left"
              value={locationType}
              onValueChange={setLocationType}
            >
              {entry.choices.map((choice) => (
                <div key={choice.value} className="flex items-center gap-2">
                  <RadioGroupItem id={`city-location-${choice.value}`} value={choice.value} />
                  <Label htmlFor={`city-location-${choice.value}`}>{choice.label}</Label>
                </div>
              ))}
            </RadioGroup>
          )}
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel disabled={isBusy}>暂不处理</AlertDialogCancel>
          <AlertDialogAction
            disabled={isBusy}
            onClick={(event) => {
              // The dialog stays until the repair has succeeded.
              event.preventDefault()
              if (isLink) followLink()
              else void repair(locationType)
            }}
          >
            {isBusy ? '处理中…' : label}
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  )
}

/**
 * Holds the busy state beside the repair, so that the dialog can lock itself for exactly as long
 * as the request runs.
 */
function useRepair(request: BlockerRequest, workspace: Workspace | null, close: () => void) {
  const { setWorkspaces, switchWorkspace } = useWorkspace()
  const [isBusy, setIsBusy] = useState(false)

  const repair = async (locationType: string) => {
    const fix = BlockerFixActions[request.code]
    // Returns before the busy state is set: nothing is sent and the dialog stays open.
    if (!workspace || !fix) return
    setIsBusy(true)
    try {
      // Falls back to the registered address, which the dialog's text doesn't show. The
      // confirmation of the tax location itself takes no label and ignores it.
      const location = workspace.tax_location_label || workspace.registered_address || null
      const answer = await fix.run(workspace.id, locationType, location)
      // Only the three confirmation fields come from the answer; the rest is the record as it was
      // when this repair was started.
      const repaired: Workspace = {
        ...workspace,
        tax_location_confirmation_status: answer.confirmation_status,
        city_maintenance_tax_location_type: answer.city_maintenance_tax_location_type,
        city_maintenance_tax_location_type_status: answer.city_maintenance_tax_location_type_status,
      }
      setWorkspaces((list) => list.map((listed) => (listed.id === repaired.id ? repaired : listed)))
      // The current workspace must carry the confirmed state before the act is repeated below.
      switchWorkspace(repaired.id, repaired)
    } catch (error) {
      reportError(error, { action: '一键修复' })
      // Leaves before the success message, the closing and the retry. The finally block still runs
      // and unlocks the buttons.
      return
    } finally {
      setIsBusy(false)
    }
    showSuccess(fix.success)
    // Closed before the act is repeated, which may well meet the next obstacle.
    close()
    request.retry?.()
  }
  return { isBusy, repair }
}
