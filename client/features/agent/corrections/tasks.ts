import { useQuery } from '@tanstack/react-query'
import { useEffect, useEffectEvent } from 'react'
import { forgetPrevious } from '#client/core/cache/client.ts'
import { reading, useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import type { CallInput } from '#client/core/request/call.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import type { Endpoint } from '#domain/endpoint.ts'
import { taxCorrectionsApi } from '#domain/tax/corrections/api.ts'
import type { TaxCorrectionTask } from '#domain/tax/corrections/task.ts'

const families = {
  list: 'tax-correction-tasks',
  preflight: 'tax-correction-workbook-preflight',
  instruction: 'tax-correction-visual-instruction',
  observation: 'tax-correction-portal-observation',
  events: 'tax-correction-events',
}
export const correctionFamilies = Object.values(families)

type Standing = Pick<TaxCorrectionTask, 'status' | 'is_archiving'>

/** Somebody waits for a snapshot that is being sealed; an archived task doesn't change any more. */
export function taskPollInterval(tasks: readonly Standing[] | undefined): number | false {
  if (tasks?.some((task) => task.is_archiving)) return 1000
  return !tasks || tasks.some(({ status }) => status !== 'ARCHIVED') ? 10_000 : false
}

/** The task that the address names, once the company is known to have it; nothing is asked without one. */
export function useShownTask(id: string | null) {
  const { may } = usePermissions()
  const isAsked = id !== null && may(taxCorrectionsApi.list)
  const { data, error, refetch } = useRead(families.list, taxCorrectionsApi.list, undefined, {
    enabled: isAsked,
    staleTime: 0,
    refetchInterval: ({ state }) => taskPollInterval(state.data as TaxCorrectionTask[] | undefined),
  })
  const task = isAsked ? data?.find((one) => one.id === id) : undefined
  const readUnknown = useEffectEvent(() => {
    // The assistant may have made it since the list was read.
    if (isAsked && data && !task) void refetch()
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: asked once for each task
  useEffect(readUnknown, [id])
  return { task, failure: isAsked && !data ? error : null, refetch }
}

type Ways = NonNullable<Parameters<typeof useRead>[3]>

/** What belongs to a task is read anew as soon as the task stands differently. */
function useRecordOf<E extends Endpoint>(
  family: string,
  endpoint: E,
  { id }: TaxCorrectionTask,
  standing: unknown,
  { enabled, ...ways }: Ways,
) {
  const asked = reading(family, endpoint, useWorkspaceId(), { params: { id } } as unknown as CallInput<E>)
  return useQuery({
    ...asked,
    ...(ways as object),
    queryKey: [...asked.queryKey, standing],
    enabled: asked.enabled === true && enabled !== false,
  })
}

export const usePreflight = (task: TaxCorrectionTask) =>
  useRecordOf(families.preflight, taxCorrectionsApi.preflight, task, task.workbook_source?.sha256, {
    enabled: task.status === 'IMPORTING' && !task.workbook && !!task.workbook_source,
    ...forgetPrevious,
  })

export const currentActionOf = ({ browser_actions: actions, current_action_id: current }: TaxCorrectionTask) =>
  actions.find(({ id }) => id === current)

export function usePortalRecords(task: TaxCorrectionTask) {
  const action = currentActionOf(task)
  const { version, runtime_run: run } = task
  // Once a machine has fallen silent the step gets another key, and no machine does anything twice by the same.
  const instruction = useRecordOf(
    families.instruction,
    taxCorrectionsApi.visualInstruction,
    task,
    [version, action?.id, run?.status],
    { enabled: action?.status === 'queued', refetchInterval: 10_000, ...forgetPrevious },
  ).data
  const observation = useRecordOf(families.observation, taxCorrectionsApi.portalObservation, task, action?.id, {
    enabled: !!action && action.status !== 'completed',
    refetchInterval: 5000,
  }).data
  const isOfStep = (about: { task_id: string } | null | undefined, id: string | undefined) =>
    about?.task_id === task.id && id === action?.id
  return {
    instruction: (isOfStep(instruction, instruction?.action.id) && instruction) || null,
    observation: (isOfStep(observation, observation?.action_id) && observation) || null,
  }
}

export const useEvents = (task: TaxCorrectionTask) =>
  useRecordOf(families.events, taxCorrectionsApi.events, task, task.version, {
    refetchInterval: ({ state }) => taskPollInterval(state.data ? [task] : undefined),
  })

/** A person's word on a task, as it stood before them. */
export function useDecision<E extends Endpoint>(endpoint: E, action: string, done?: string) {
  const { may } = usePermissions()
  const write = useWrite(endpoint, { action, done, refreshes: correctionFamilies, isStep: true })
  return { ...write, isAllowed: may(endpoint) }
}
