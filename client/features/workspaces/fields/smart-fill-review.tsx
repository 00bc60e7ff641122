/*
 * Lists what recognition found beside the current values and lets somebody choose what to take
 * over. The rows come from the raw result, while a copy normalized for the workspace's
 * jurisdiction decides which of them may be ticked. Confirming hands the raw values of the ticked
 * rows to onApply, so normalizing them is left to the receiver.
 */
import { useId, useState } from 'react'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { cn } from '#client/ui/cn.ts'
import {
  type JurisdictionCode,
  profileFieldValueLabel,
  WorkspaceProfileFieldLabels,
} from '#domain/jurisdictions/index.ts'
import { type ExtractedRegistration, normalizeExtractedRegistration } from '#domain/registration/index.ts'

interface SmartFillReviewProps {
  result: ExtractedRegistration
  jurisdiction: JurisdictionCode
  existingValues: Readonly<Record<string, unknown>>
  /**
   * Names of fields that are still listed but can't be ticked.
   */
  protectedFields: readonly string[]
  onRestart: () => void
  onApply: (fields: ExtractedRegistration) => void
}

/**
 * Widened to string keys because rows carry their names as plain strings; ReviewRow shows the bare
 * name where no label exists.
 */
const labels: Readonly<Record<string, string>> = WorkspaceProfileFieldLabels

export function SmartFillReview({
  result,
  jurisdiction,
  existingValues,
  protectedFields,
  onRestart,
  onApply,
}: SmartFillReviewProps) {
  // Consulted for its keys alone; the values on show are those of the raw result.
  const fitting = normalizeExtractedRegistration(result, jurisdiction)
  // A field that normalization dropped is locked just like a protected one.
  const canTake = (key: string) => !protectedFields.includes(key) && Object.hasOwn(fitting, key)
  // Null stands for a field that wasn't found, so it gets no row and isn't counted in the heading.
  const rows = Object.entries(result).filter((row): row is [string, string] => row[1] !== null)
  // Starts with everything that may be taken. The initializer runs once per mount, so another
  // result needs a fresh mount to get its own ticks.
  const [chosen, setChosen] = useState(() => rows.map(([key]) => key).filter(canTake))
  const { detected_jurisdiction: detected } = result

  // The detected jurisdiction goes along even when its row isn't ticked; a null one adds no key.
  const apply = () => {
    const taken = Object.fromEntries(rows.filter(([key]) => chosen.includes(key)))
    onApply({ ...taken, ...(detected && { detected_jurisdiction: detected }) })
  }
  return (
    <div className="grid min-w-0 gap-3">
      <div className="text-sm">
        <p className="font-medium">AI 识别完成，共找到 {rows.length} 个字段（人工智能生成，请核实后采用）</p>
        <p className="text-muted-foreground">取消勾选可保留当前值；证件法域和已选会计框架仅供核对。应用后仍需保存。</p>
      </div>
      {detected && detected !== jurisdiction && (
        <Alert>
          <AlertDescription>
            识别法域与当前工作区不同，证件及税务字段不会应用，请核对资料。工作区注册地不会改变。
          </AlertDescription>
        </Alert>
      )}
      {rows.length === 0 ? (
        <p className="rounded-card bg-warning/10 p-3 text-sm">未能识别出有效信息，请检查输入内容后重试</p>
      ) : (
        <ul className="max-h-80 divide-y overflow-y-auto rounded-card border">
          {rows.map(([key, value]) => (
            <ReviewRow
              key={key}
              field={key}
              value={value}
              existing={existingValues[key]}
              isChosen={chosen.includes(key)}
              isLocked={!canTake(key)}
              onToggle={() => setChosen(chosen.includes(key) ? chosen.filter((one) => one !== key) : [...chosen, key])}
            />
          ))}
        </ul>
      )}
      <div className="flex flex-col-reverse gap-2 sm:flex-row sm:justify-end">
        <Button type="button" variant="outline" onClick={onRestart}>
          重新识别
        </Button>
        <Button type="button" disabled={chosen.length === 0} onClick={apply}>
          确认填入以上信息{chosen.length > 0 && `（${chosen.length} 项）`}
        </Button>
      </div>
    </div>
  )
}

interface ReviewRowProps {
  field: string
  value: string
  existing: unknown
  isChosen: boolean
  isLocked: boolean
  onToggle: () => void
}

function ReviewRow({ field, value, existing, isChosen, isLocked, onToggle }: ReviewRowProps) {
  // Ties the label to its checkbox with an id that is unique to the row.
  const id = useId()
  const label = labels[field] ?? field
  const found = profileFieldValueLabel(field, value)
  // Goes through the same labelling as the found value, so the two are compared as they are read.
  // The current value appears only if it differs, and one that isn't a string counts as absent.
  const present = typeof existing === 'string' ? profileFieldValueLabel(field, existing) : ''
  return (
    <li>
      <label
        htmlFor={id}
        className={cn('flex items-start gap-3 px-3 py-2', isLocked ? 'opacity-60' : 'cursor-pointer hover:bg-muted/50')}
      >
        <Checkbox
          id={id}
          className="mt-0.5"
          aria-label={`采用${label}`}
          checked={isChosen}
          disabled={isLocked}
          onCheckedChange={onToggle}
        />
        <span className="grid min-w-0 flex-1 text-sm">
          <span className="text-muted-foreground text-xs">{label}</span>
          <span className="break-words">{found}</span>
          {present && present !== found && (
            <span className="break-words text-muted-foreground text-xs">当前：{present}</span>
          )}
        </span>
      </label>
    </li>
  )
}
