/*
 * Shows one obstacle and takes one of two ways on confirming: it leads to the settings, or it runs
 * the repair for the request's code and repeats the act. The repair takes its call from
 * BlockerFixActions, writes the confirmed state into the workspace list and the current workspace,
 * and only then lets the dialog close. A failed repair is reported and thrown again, which stops
 * everything after it.
 */
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { Label } from '#client/ui/label.tsx'
import { RadioGroup, RadioGroupItem } from '#client/ui/radio-group.tsx'
import type { BlockerEntry } from '#domain/blockers.ts'
import type { Workspace } from '#domain/workspaces/api.ts'
import type { BlockerRequest } from '../errors/blocker-slot.ts'
import { reportError, showSuccess } from '../errors/report.ts'
import { useWorkspace } from '../workspace/workspace-provider.tsx'
import { BlockerFixActions } from './tax-location.ts'

const SETTINGS_PATH = '/settings/workspace/general'

/**
 * A message without Chinese characters gives way to the entry's fallback, if there is one. A full
 * stop is added only where it is missing: 税务所在地尚未确认 gets one before the hint, while a text that
 * already ends in 。 doesn't get a second.
 */
function bodyText(entry: BlockerEntry, message: string, location: string | null): string {
  const text = /[\u4e00-\u9fff]/.test(message) ? message : (entry.messageFallback ?? message)
  return `${text}${text.endsWith('。') ? '' : '。'}${entry.hint(location)}`
}

export interface BlockerFixQuestionProps {
  request: BlockerRequest
  entry: BlockerEntry
  workspace: Workspace | null
  presentType: string
  close: () => void
}

export function BlockerFixQuestion({ request, entry, workspace, presentType, close }: BlockerFixQuestionProps) {
  // The present type is only the starting value; a later change of the record doesn't move the
  // user's selection.
  const [locationType, setLocationType] = useState(presentType)
  const repair = useRepair(request, workspace)
  const navigate = useNavigate()
  // An empty label counts as no place, just like a missing one.
  const location = workspace?.tax_location_label || null
  // Without a place a one-click confirmation would have no object, so even a repairable entry
  // becomes a link to the settings.
  const hasNothingToConfirm = request.code === 'TAX_LOCATION_CONFIRMATION_REQUIRED' && !location
  const isLink = entry.kind === 'navigate' || hasNothingToConfirm
  const action = request.action || undefined
  const label = isLink ? (entry.navigateLabel ?? '去工作区设置') : entry.fixLabel?.(action)

  async function confirm() {
    // The act isn't repeated on this way, since nothing has been repaired yet.
    if (isLink) return void navigate(entry.settingsPath ?? SETTINGS_PATH)
    await repair(locationType)
    // Closed before the act is repeated, which may well meet the next obstacle.
    close()
    request.retry?.()
  }

  return (
    <ConfirmDialog
      title={entry.title(action)}
      action={label ?? ''}
      busy="处理中…"
      cancel="暂不处理"
      variant="default"
      onConfirm={confirm}
      onClose={close}
    >
      {bodyText(entry, request.message, location)}
      {entry.choices && (
        <RadioGroup
          aria-label="城建税纳税人所在地类型"
          className="pt-4 text-left text-foreground"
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
    </ConfirmDialog>
  )
}

/** Fails only after telling the user. */
function useRepair(request: BlockerRequest, workspace: Workspace | null) {
  const { setWorkspaces, switchWorkspace } = useWorkspace()
  return async (locationType: string) => {
    const fix = BlockerFixActions[request.code]
    if (!workspace || !fix) return
    // The registered address stands in as evidence when there is no label. The dialog's own text
    // doesn't use it.
    const location = workspace.tax_location_label || workspace.registered_address || null
    // Thrown again after the report so that confirm neither closes the dialog nor repeats the act.
    const answer = await fix.run(workspace.id, locationType, location).catch((error: unknown) => {
      reportError(error, { action: '一键修复' })
      throw error
    })
    const repaired: Workspace = {
      ...workspace,
      tax_location_confirmation_status: answer.confirmation_status,
      city_maintenance_tax_location_type: answer.city_maintenance_tax_location_type,
      city_maintenance_tax_location_type_status: answer.city_maintenance_tax_location_type_status,
    }
    // Both the list and the current workspace get the repaired record before the retry runs. A
    // list that lacks this id stays as it is.
    setWorkspaces((list) => list.map((listed) => (listed.id === repaired.id ? repaired : listed)))
    switchWorkspace(repaired.id, repaired)
    showSuccess(fix.success)
  }
}
