import { useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import type { Tone } from '#client/ui/badge.tsx'
import {
  agentSkillsApi,
  type SkillPreference,
  type SkillRuntimeEntry,
  type SkillState,
} from '#domain/agent/skills/skills.ts'
import { useAgentSkills, useSkillPreference } from '../skills.ts'
import type { SkillCatalogEntry } from './entry.ts'

interface StatusBadge {
  label: string
  tone: Tone
}

const states: Readonly<Record<SkillState, StatusBadge>> = {
  disabled: { label: '已停用', tone: 'neutral' },
  available: { label: '可用', tone: 'success' },
  needs_authorization: { label: '需管理员开放', tone: 'warning' },
  needs_context: { label: '进入业务后可用', tone: 'neutral' },
  catalog_only: { label: '仅目录', tone: 'neutral' },
}

export function skillStatusBadge({ runtimeStatus }: SkillCatalogEntry, live?: SkillRuntimeEntry): StatusBadge {
  if (runtimeStatus !== 'reviewed') return { label: '工作区目录', tone: 'neutral' }
  return live ? states[live.availability.state] : { label: '运行时未返回', tone: 'warning' }
}

/** A skill of the catalogue as it stands for this person, and what they can do with it. */
export interface LiveSkill {
  skill: SkillCatalogEntry
  status: StatusBadge
  isRun: boolean
  isOn: boolean
  /** Absent for a skill that can't be pinned. */
  isPinned?: boolean | undefined
  canChange: boolean
  onSwitch: (isOn: boolean) => void
  onPin: (isPinned: boolean) => void
}

/** Joins the catalogue with what the service says of the skills that it runs. */
export function useLiveSkills() {
  const { may } = usePermissions()
  const { data, isLoading, isError, refresh } = useAgentSkills()
  // The catalogue has a line of its own for what went wrong.
  const saving = useSkillPreference({ tellFailure: () => true, isStep: true })
  const [saved, setSaved] = useState('')
  const [hasFailed, setFailed] = useState(false)
  const mayChange = may(agentSkillsApi.prefer)

  async function save(skill: string, preference: SkillPreference, done: string) {
    setFailed(false)
    try {
      await saving.mutateAsync({ skill, preference })
      await refresh({ cancelRefetch: false })
      setSaved(`${done}更改会在下一次 Agent 运行时生效。`)
    } catch {
      setFailed(true)
    }
  }

  function liveSkill(skill: SkillCatalogEntry): LiveSkill {
    const { id, nameZh } = skill
    const isRun = skill.runtimeStatus === 'reviewed'
    const live = isRun ? data?.skills.findLast((entry) => entry.skill.id === id) : undefined
    return {
      skill,
      status: skillStatusBadge(skill, live),
      isRun,
      isOn: live !== undefined && live.availability.state !== 'disabled',
      isPinned: live && mayChange ? live.preference?.pinned === true : undefined,
      canChange: isRun && mayChange && !saving.isPendingOn(id),
      onSwitch: (isOn) =>
        void save(id, { pinned: false, disabled: !isOn }, `${isOn ? '已启用' : '已停用'}「${nameZh}」，`),
      onPin: (pinned) =>
        void save(
          id,
          { pinned, disabled: false },
          pinned ? `已把「${nameZh}」设为常用。` : `已取消「${nameZh}」的常用。`,
        ),
    }
  }

  return { liveSkill, isLoading: isLoading && !data, isError, refresh: () => void refresh(), saved, hasFailed }
}
