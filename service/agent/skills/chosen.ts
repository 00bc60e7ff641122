import { readFile } from 'node:fs/promises'
import { eq } from 'drizzle-orm'
import type { SkillManifest } from '#domain/agent/skills/skill-manifest.ts'
import { memberNow } from '../../core/access/access.ts'
import type { Db } from '../../core/database/database.ts'
import type { RunRow } from '../conversations/conversations.ts'
import { agentRuns } from '../tables.ts'
import type { Toolbox } from '../tool.ts'
import { skillsFor } from './directory.ts'

/** A skill that a person has chosen for their question, with what the model is told of it. */
export interface ChosenSkill {
  id: string
  title: string
  /** Without them it can't be used, or no longer. */
  instructions?: string
}

const library = new URL('../../../', import.meta.url)

async function instructionsOf({ title, instructionRef, resourceRefs }: SkillManifest): Promise<string> {
  const documents = [...(instructionRef ? [instructionRef] : []), ...resourceRefs]
  const texts = await Promise.all(documents.map((path) => readFile(new URL(path, library), 'utf8')))
  return `用户为本次任务选择了专业能力“${title}”，按以下说明工作；它不增加任何权限。\n${texts.join('\n')}`
}

/** Those that nobody has stopped since. */
export async function skillsOfRun(db: Db, { id }: Pick<RunRow, 'id'>): Promise<string[]> {
  const [run] = await db.select({ skills: agentRuns.skills }).from(agentRuns).where(eq(agentRuns.id, id))
  return run?.skills ?? []
}

/** The rights of this moment count, and whether the skill is switched on. */
export async function chosenSkills(db: Db, toolbox: Toolbox, run: RunRow, now: Date): Promise<ChosenSkill[]> {
  const chosen = run.skills.length > 0 ? await skillsOfRun(db, run) : []
  if (chosen.length === 0) return []
  const { userId, workspaceId, toolScopes: scopes } = run
  const member = await memberNow(db, { userId, workspaceId, scopes, now })
  const entries = await skillsFor(db, { toolbox, member, userId })
  return Promise.all(
    entries
      .filter(({ skill }) => chosen.includes(skill.id))
      .map(async ({ skill, availability: { state } }) => ({
        id: skill.id,
        title: skill.title,
        ...((state === 'available' || state === 'needs_context') && { instructions: await instructionsOf(skill) }),
      })),
  )
}
