import type { JurisdictionCode } from '../jurisdictions/index.ts'
import {
  type ClosePreflight,
  type NoneNeeded,
  type PeriodEndTaskId,
  type PeriodEndTaskStatus,
  periodEndTaskCatalogue,
} from './closing.ts'

export type FilingCycle = 'monthly' | 'quarterly' | 'annual'

export const FilingCycleLabels: Record<FilingCycle, string> = { monthly: '月结', quarterly: '季结', annual: '年结' }

export const filingCycleOf = (filingPeriod: string | null | undefined): FilingCycle =>
  filingPeriod === 'monthly' || filingPeriod === 'annual' ? filingPeriod : 'quarterly'

export interface PeriodEndTask {
  id: PeriodEndTaskId
  title: string
  description: string
  status: PeriodEndTaskStatus
  required: boolean
  frequency: 'period' | 'monthly_only'
  route: string
  /** Where somebody may say that the period needs none, who has said so. */
  noneNeeded?: NoneNeeded | null
}

const taxpayerTypes = ['general', 'small_scale', 'individual']

interface Company {
  cycle: FilingCycle
  taxpayerType: string | null | undefined
  /** The mainland where none is told. */
  jurisdiction?: JurisdictionCode
}

/** What the company has to do before it closes a period, with how far each task is as far as that is known. */
export function buildPeriodEndTasks(
  { cycle, taxpayerType, jurisdiction = 'CN' }: Company,
  standing: ClosePreflight['tasks'] = [],
): PeriodEndTask[] {
  const isFor = (types: readonly string[]) =>
    !taxpayerType || !taxpayerTypes.includes(taxpayerType) || types.includes(taxpayerType)
  return periodEndTaskCatalogue
    .filter((task) => !('applicableTo' in task) || isFor(task.applicableTo))
    .filter((task) => !('isMainlandOnly' in task) || jurisdiction === 'CN')
    .map(({ id, title, description, required, frequency, route }) => {
      const isAside = frequency === 'monthly_only' && cycle !== 'monthly'
      const { status = 'pending', none_needed: noneNeeded } = standing.find((task) => task.id === id) ?? {}
      return {
        id,
        title,
        description: isAside ? `${description}（每月处理，不影响季度结账进度）` : description,
        status,
        required: required && !isAside,
        frequency,
        route,
        ...(noneNeeded !== undefined && { noneNeeded }),
      }
    })
}

const isDone = ({ status }: PeriodEndTask): boolean => status === 'completed'

export function progressOf(tasks: readonly PeriodEndTask[]) {
  const required = tasks.filter((task) => task.required)
  const missing = required.filter((task) => !isDone(task)).length
  return {
    done: tasks.filter(isDone).length,
    /** Required tasks that keep the period from being closed. */
    missing,
    percent: required.length === 0 ? 100 : ((required.length - missing) / required.length) * 100,
  }
}
