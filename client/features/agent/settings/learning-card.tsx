/*
 * Shows and changes what a workspace lets be learnt from its bookkeeping. `LearningCard` reads the
 * learning state and leaves loading and failure to `ListState`; once there is a state,
 * `WorkspaceLearningPanel` spreads it over the switches, the rates and two lists of learnt items.
 * Each switch sends its own change, and what it shows comes from the state passed down, not from a
 * copy kept here.
 */
import { useId } from 'react'
import { ExternalLink } from '#client/shell/external-link.tsx'
import { docsPageUrl } from '#client/shell/site-links.ts'
import { Card, CardBar } from '#client/ui/card.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { SettingRow } from '#client/ui/setting-row.tsx'
import { Switch } from '#client/ui/switch.tsx'
import type { WorkspaceLearningState } from '#domain/learning/api.ts'
import { formatLearningRate, LearningLifecycleLabels, LearningSourceActionLabels } from '#domain/learning/labels.ts'
import { labelOf } from '#domain/options.ts'
import { useUpdateWorkspaceLearningSettings, useWorkspaceLearning } from './learning.ts'
import { LearntItems } from './learnt-items.tsx'

/**
 * `as const` keeps each `field` a literal, which the type of `LearningSwitchRow` is drawn from and
 * which lets `state[field]` be read as a known setting. A new switch needs only an entry here,
 * provided the state has that field.
 */
const switches = [
  {
    field: 'enabled',
    name: '允许工作区学习',
    hint: '关闭后立即停止新增和复用，已有内容保留供管理员逐条停用或删除。',
  },
  {
    field: 'embedding_enabled',
    name: '允许将脱敏学习摘要用于向量检索',
    hint: '开启后，已确认且已隐藏常见标识符和金额的摘要会发送给当前配置的 AI 服务，用于本工作区相似推荐。关闭会移除现有向量，不删除业务记录。',
  },
  {
    field: 'response_cache_enabled',
    name: '允许加密的短期 AI 回复缓存',
    hint: '关闭时不保存回复的副本。开启后，相同的问题可以更快得到回答；副本经过加密，只用于本工作区，最长保留 1 小时。',
  },
] as const

/** What the company lets be learnt from its books, and what has been learnt. */
export function LearningCard() {
  const learning = useWorkspaceLearning()
  return (
    <Card>
      <CardBar title="记账学习与隐私">
        <ExternalLink
          href={docsPageUrl('privacyControls')}
          className="pr-1 text-primary text-xs underline-offset-4 hover:underline"
        >
          了解数据处理、默认设置与删除边界
        </ExternalLink>
      </CardBar>
      <ListState
        list={learning}
        what="记账学习状态"
        loading={<p className="p-card text-muted-foreground text-sm">正在加载记账学习状态...</p>}
      >
        {(state) => <WorkspaceLearningPanel state={state} />}
      </ListState>
    </Card>
  )
}

function WorkspaceLearningPanel({ state }: { state: WorkspaceLearningState }) {
  // `canManage` goes to both lists whether or not learning is on, so that learnt items can still
  // be dealt with after it is switched off.
  const { metrics, habits, cases, can_manage: canManage } = state
  return (
    <>
      <p className="border-b bg-sidebar px-table-cell-x py-2 text-muted-foreground text-xs">
        只有确认提交或过账后的最终结果才会用于本工作区。草稿、其他工作区和公共法规知识不会混入；所有推荐都可修改。
      </p>
      {switches.map((row) => (
        <LearningSwitchRow key={row.field} {...row} state={state} />
      ))}
      <dl className="flex flex-wrap gap-x-6 gap-y-1 border-b px-table-cell-x py-2.5 text-xs">
        <Rate name="建议接受率" rate={metrics.acceptance_rate} />
        <Rate name="历史命中覆盖" rate={metrics.retrieval_coverage} />
        <Rate name="过期习惯比例" rate={metrics.stale_rate} />
      </dl>
      <LearntItems
        kind="habits"
        title="费用分类习惯"
        note="达到 3 次一致确认后才会用于预填；出现冲突会自动停用。"
        empty="还没有可治理的学习习惯。"
        remove="删除学习习惯内容"
        canManage={canManage}
        items={habits.map((habit) => ({
          ...habit,
          name: habit.habit_key,
          facts: `${habit.occurrence_count} 次一致确认 · ${habit.conflict_count} 次冲突 · ${labelOf(LearningLifecycleLabels, habit.lifecycle_state)}`,
        }))}
      />
      <LearntItems
        kind="cases"
        title="已确认的业务案例"
        note="只保存脱敏摘要和最终业务结构，不保存凭证金额；已撤销案例自动停用。"
        empty="还没有可治理的已确认案例。"
        remove="删除学习案例内容"
        canManage={canManage}
        items={cases.map((one) => ({
          ...one,
          name: one.summary,
          facts: `${labelOf(LearningSourceActionLabels, one.source_action)} · ${labelOf(LearningLifecycleLabels, one.lifecycle_state)}`,
        }))}
      />
    </>
  )
}

/**
 * `null` means there is no rate to show and is left to `formatLearningRate`, which has text for
 * it; a rate of 0 is a real value.
 */
const Rate = ({ name, rate }: { name: string; rate: number | null }) => (
  <div className="flex items-baseline gap-1.5">
    <dt className="text-muted-foreground">{name}</dt>
    <dd className="font-semibold tabular-nums">{formatLearningRate(rate)}</dd>
  </div>
)

interface LearningSwitchRowProps {
  /**
   * Drawn from `switches`, so a field that isn't listed there is a type error.
   */
  field: (typeof switches)[number]['field']
  name: string
  hint: string
  state: WorkspaceLearningState
}

/**
 * Sends only the field that was switched, so the other settings aren't written back from a state
 * that may be out of date.
 */
function LearningSwitchRow({ field, name, hint, state }: LearningSwitchRowProps) {
  // Ties the label of the row to its switch; the rows are repeated, so a fixed id would clash.
  const id = useId()
  // Each row calls the hook for itself, so `isPending` locks the switch being saved and not the
  // others.
  const { mutate, isPending } = useUpdateWorkspaceLearningSettings()
  // Only managers may change anything, and the other two switches also need learning to be on.
  // With `can_manage` true and `enabled` false, the first can be used and the rest are locked;
  // without `can_manage` all are.
  const isUsable = state.can_manage && (field === 'enabled' || state.enabled)
  return (
    <SettingRow name={name} hint={hint} htmlFor={id}>
      <Switch
        id={id}
        checked={state[field]}
        disabled={!isUsable || isPending}
        onCheckedChange={(isOn) => mutate({ body: { [field]: isOn } })}
      />
    </SettingRow>
  )
}
