/*
 * Joins catalogue entries with what the service reports and gives each skill its status, its
 * rights and its handlers for switching and pinning. A change is written first, then the list is
 * read again, and only then is success announced.
 */
import { useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import {
  agentSkillsApi,
  type SkillPreference,
  type SkillRuntimeEntry,
  type SkillState,
} from '#domain/agent/skills/skills.ts'
import { useAgentSkills, useSkillPreference } from '../skills.ts'
import type { SkillCatalogEntry } from './entry.ts'

/**
 * Typed by SkillState, so a new state doesn't compile until it has a label.
 */
const states: Readonly<Record<SkillState, string>> = {
  disabled: '已停用',
  available: '可用',
  needs_authorization: '需管理员开放',
  needs_context: '进入业务后可用',
  catalog_only: '仅目录',
}

export function skillStatusBadge({ runtimeStatus }: SkillCatalogEntry, live?: SkillRuntimeEntry): string {
  if (runtimeStatus !== 'reviewed') return '工作区目录'
  return live ? states[live.availability.state] : '运行时未返回'
}

/** A skill of the catalogue as it stands for this person, and what they can do with it. */
export interface LiveSkill {
  skill: SkillCatalogEntry
  status: string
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
    // An earlier failure is cleared before the new attempt. The refresh is awaited before the
    // message appears, so the controls already show the new state by then.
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
    // If the service lists an id twice, the last entry wins. Without an entry the skill counts as
    // off and offers no pin.
    const live = isRun ? data?.skills.findLast((entry) => entry.skill.id === id) : undefined
    return {
      skill,
      status: skillStatusBadge(skill, live),
      isRun,
      isOn: live !== undefined && live.availability.state !== 'disabled',
      isPinned: live && mayChange ? live.preference?.pinned === true : undefined,
      canChange: isRun && mayChange && !saving.isPendingOn(id),
      // A preference is sent whole, so switching in either direction also removes the pin.
      onSwitch: (isOn) =>
        void save(id, { pinned: false, disabled: !isOn }, `${isOn ? '已启用' : '已停用'}「${nameZh}」，`),
      // Pinning and unpinning both send disabled as false, so either leaves the skill switched on.
      onPin: (pinned) =>
        void save(
          id,
          { pinned, disabled: false },
          pinned ? `已把「${nameZh}」设为常用。` : `已取消「${nameZh}」的常用。`,
        ),
    }
  }

  // Loading is reported only while there is no data, so a later refresh doesn't bring the loading
  // text back.
  return { liveSkill, isLoading: isLoading && !data, isError, refresh: () => void refresh(), saved, hasFailed }
}
