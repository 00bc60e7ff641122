/*
 * Connects the skill screens with the service: plain calls to resolve, stop and prefer, and hooks
 * that read the directory, fetch suggestions and save a preference. Both reads are cached under
 * the names in `families`, and saving a preference refreshes both, so that a pinned skill shows as
 * such in each place.
 */
import { useQuery } from '@tanstack/react-query'
import { CachePolicies, keepPrevious } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { type Outcome, useWork } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { useDebouncedValue } from '#client/ui/use-debounced-value.ts'
import { agentSkillsApi, type SkillPreference, type SkillRecommendationRequest } from '#domain/agent/skills/skills.ts'

const families = { directory: 'agent-skills', recommendations: 'agent-skill-recommendations' }

export const resolveSkills = (request: SkillRecommendationRequest) => call(agentSkillsApi.resolve, { body: request })

export const stopRunSkill = (id: string, skill: string) => call(agentSkillsApi.stop, { params: { id, skill } })

export const setSkillPreference = (skill: string, preference: SkillPreference) =>
  call(agentSkillsApi.prefer, { params: { skill }, body: preference })

/** All skills, as they stand for this person in this company. */
export function useAgentSkills() {
  const { data, isFetching, isError, refetch } = useRead(
    families.directory,
    agentSkillsApi.list,
    undefined,
    // What a skill needs changes elsewhere.
    CachePolicies.REALTIME,
  )
  // True during every fetch, also when older data is already there to show.
  return { data, isLoading: isFetching, isError, refresh: refetch }
}

/** What fits the request that is being typed, once its writer pauses. */
export function useSkillRecommendations(request: SkillRecommendationRequest | null) {
  // A text, because callers build a new request object in each render: equal content then compares
  // as equal. A goal of "  " gives the empty text, which stands for no request.
  const wanted = request?.goal.trim() ? JSON.stringify(request) : ''
  const isSettled = useDebouncedValue(wanted, 250) === wanted
  const { data, isFetching, isError } = useQuery({
    queryKey: [families.recommendations, useWorkspaceId(), wanted],
    // Reads the request back from the key, so an answer is cached under exactly what was asked.
    // `enabled` keeps the empty text away from here, where parsing would throw.
    queryFn: () => resolveSkills(JSON.parse(wanted)),
    enabled: wanted !== '' && isSettled,
    retry: false,
    placeholderData: keepPrevious,
  })
  // For a blank goal the query may still hold earlier suggestions as its placeholder, so they are
  // dropped here.
  return wanted ? { data, isLoading: isFetching, isError } : { data: undefined, isLoading: false, isError: false }
}

interface Wish {
  skill: string
  preference: SkillPreference
}

export const useSkillPreference = (more: Pick<Outcome<Wish, unknown>, 'tellFailure' | 'isStep'> = {}) =>
  useWork(({ skill, preference }: Wish) => setSkillPreference(skill, preference), {
    action: '保存常用设置',
    refreshes: Object.values(families),
    recordOf: ({ skill }) => skill,
    ...more,
  })
