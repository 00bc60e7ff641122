/*
 * Shows the balance of the platform's account and lets an operator choose which models are
 * allowed. `ModelSelection` works on its own copy of the allowed models, sends it together with
 * the state it started from, and takes in another operator's save only after a conflict. The ticks
 * themselves are drawn by `ModelCatalogue`, which gets its answers and its toggle from here.
 */
import { useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useUnsavedChanges } from '#client/shell/tabs/unsaved-changes.ts'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { SettingRow } from '#client/ui/setting-row.tsx'
import { Switch } from '#client/ui/switch.tsx'
import { allowedModelsApi } from '#domain/admin/ai/configurations.ts'
import type { AllowedModels } from '#domain/ai/api.ts'
import { classifyModelCategory, type ModelCatalogEntry } from '#domain/ai/models.ts'
import { classifyError, describeFailure } from '#domain/failures.ts'
import { carriedOver, isSame } from '#domain/seen.ts'
import { ModelCatalogue } from './model-catalogue.tsx'
import { RefreshButton } from './refresh-button.tsx'
import { useAIBalance, useAllowedModels, useSaveAllowedModels } from './use-ai-config.ts'

/**
 * `ModelSelection` is rendered from within `ListState`, with `allowed` already read, because it
 * takes its starting state from the first value it is given.
 */
export const ModelManagementTab = () => (
  <div className="grid grid-cols-1 gap-3">
    <Balance />
    <ListState
      list={useAllowedModels()}
      what="模型选择"
      loading={<LoadingIndicator size="large" tone="muted" className="py-16" />}
    >
      {(allowed) => <ModelSelection allowed={allowed} />}
    </ListState>
  </div>
)

/** What is left on the platform's own account. */
function Balance() {
  const { data, error, isFetching, refetch } = useAIBalance()
  // A missing amount counts as 0 and reads ¥0.00, and 12.5 reads ¥12.50. During a fetch the dots
  // replace the old figure too.
  const written = (amount: number | undefined) => (isFetching ? '...' : `¥${(amount ?? 0).toFixed(2)}`)
  const figures = [
    { name: '赠送余额', amount: data?.gift_remain },
    { name: '充值余额', amount: data?.recharge_remain },
    { name: '总余额', amount: data?.total_remain, isTotal: true },
  ]
  // A failure is shown only while nothing is being fetched, so pressing refresh brings the figures
  // back as dots until the answer is there.
  return (
    <Card className="flex min-h-14 items-center gap-4 px-table-cell-x py-2">
      {error && !isFetching ? (
        <p role="alert" className="text-muted-foreground text-sm">
          无法读取平台账户余额：{describeFailure(error).text}
        </p>
      ) : (
        <dl className="grid flex-1 grid-cols-3 gap-4">
          {figures.map(({ name, amount, isTotal }) => (
            <div key={name}>
              <dt className="text-muted-foreground text-xs">{name}</dt>
              <dd className={cn('font-semibold tabular-nums', isTotal && 'text-info')}>{written(amount)}</dd>
            </div>
          ))}
        </dl>
      )}
      <RefreshButton className="ml-auto" label="刷新余额" isBusy={isFetching} onPress={() => void refetch()} />
    </Card>
  )
}

const counted = ({ allowed_models: models, allowed_embedding_models: vectors }: AllowedModels) =>
  `${models.length} 个对话模型 + ${vectors.length} 个嵌入模型`

/** A model of one kind never stands among those of the other. */
const listFor = (model: Pick<ModelCatalogEntry, 'id' | 'output_modality'>) =>
  classifyModelCategory(model) === 'embedding' ? 'allowed_embedding_models' : 'allowed_models'

function ModelSelection({ allowed }: { allowed: AllowedModels }) {
  const { may } = usePermissions()
  // Read once: what comes later must not write over a choice, nor a choice over what another operator has saved.
  const [saved, setSaved] = useState(allowed)
  // The working copy. `saved` is what it is compared with and what goes along as `seen`; the two
  // are equal again after a save.
  const [chosen, setChosen] = useState(allowed)
  // Set by a save refused as a conflict, and held until `allowed` brings something other than
  // `saved`.
  const [isOvertaken, setOvertaken] = useState(false)
  // Set during render, so React starts over with the new state before anything is drawn. Both
  // conditions are needed: without the first, any later read would touch the choice; without the
  // second, the old `allowed` would be merged and the flag cleared before the newer one arrives.
  // Clearing the flag also ends the repeated renders.
  if (isOvertaken && !isSame(allowed, saved)) {
    setSaved(allowed)
    // Takes the common starting point, this operator's choice and the newly read state, in that
    // order.
    setChosen(carriedOver(saved, chosen, allowed).values)
    setOvertaken(false)
  }
  useUnsavedChanges(!isSame(chosen, saved))
  const saving = useSaveAllowedModels(`模型选择已保存: ${counted(chosen)}`)
  const canSave = may(allowedModelsApi.save)
  const toggle = (model: ModelCatalogEntry) => {
    const list = listFor(model)
    const ids = chosen[list]
    // A model ticked again goes to the end: from [a, b], unticking a gives [b], and ticking it
    // once more gives [b, a].
    const next = ids.includes(model.id) ? ids.filter((one) => one !== model.id) : [...ids, model.id]
    setChosen({ ...chosen, [list]: next })
  }
  // On success `saved` becomes the choice as it was when the button was pressed, so ticks made
  // during the request still count as unsaved. On failure `chosen` stays untouched, and only a
  // conflict opens the way for the merge above.
  const save = () =>
    saving.mutateAsync({ body: { ...chosen, seen: saved } }).then(
      () => setSaved(chosen),
      (error: unknown) => setOvertaken(classifyError(error) === 'CONFLICT'),
    )
  return (
    <>
      <Card>
        <SettingRow
          htmlFor="allow-workspace-override"
          name="允许工作区选择模型"
          hint="开启后，工作区可以在下面勾选的模型中自行选择；关闭后统一使用平台配置"
        >
          <Switch
            id="allow-workspace-override"
            disabled={!canSave}
            checked={chosen.allow_workspace_model_override}
            onCheckedChange={(isOn) => setChosen({ ...chosen, allow_workspace_model_override: isOn })}
          />
        </SettingRow>
        <div className="flex min-h-12 flex-wrap items-center justify-between gap-3 px-table-cell-x py-1.5">
          <p className="text-muted-foreground text-sm tabular-nums">已选: {counted(chosen)}</p>
          {canSave && (
            <Button type="button" disabled={saving.isPending} onClick={save}>
              {saving.isPending && <LoadingIndicator label="正在保存" />}
              保存选择
            </Button>
          )}
        </div>
      </Card>
      <ModelCatalogue
        isChosen={(model) => chosen[listFor(model)].includes(model.id)}
        onToggle={canSave ? toggle : undefined}
      />
    </>
  )
}
