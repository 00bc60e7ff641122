/*
 * Answers the requests of the skills API. Listing and resolving read through `skillsFor`; the
 * other two write, one to the caller's preferences and one to the skills of a run.
 */
import { eq, sql } from 'drizzle-orm'
import { agentSkillsApi } from '#domain/agent/skills/skills.ts'
import { WorkspaceSkillManifests } from '#domain/agent/skills/workspace-skills.ts'
import { type Served, serve } from '../../core/http/serve.ts'
import { notFound } from '../../core/refusal.ts'
import { personOf } from '../conversations/caller.ts'
import { runOf } from '../conversations/conversations.ts'
import { agentRuns, skillPreferences } from '../tables.ts'
import type { Toolbox } from '../tool.ts'
import { recommended, skillsFor } from './directory.ts'

export const skillRoutes = (toolbox: Toolbox): Served[] =>
  serve(agentSkillsApi, {
    list: async ({ db, member, user }) => ({ skills: await skillsFor(db, { toolbox, member, userId: user.id }) }),

    resolve: async ({ db, member, user, body: { goal, page_context: page } }) => {
      // The route key goes into both steps, so that availability and rank refer to the same page.
      const skills = await skillsFor(db, { toolbox, member, userId: user.id, routeKey: page?.routeKey })
      return { recommendations: recommended(skills, goal, page?.routeKey) }
    },

    prefer: async ({ db, params, body, now, ...caller }) => {
      const skill = WorkspaceSkillManifests.find(({ id }) => id === params.skill)
      // An unknown id is refused before anything is written, so no preference is stored for a
      // skill without a manifest.
      if (!skill) throw notFound('专业能力')
      // There is one row for each workspace, person and skill; a second wish overwrites the first.
      await db
        .insert(skillPreferences)
        .values({ ...personOf(caller), skillId: skill.id, ...body, updatedAt: now })
        .onConflictDoUpdate({
          target: [skillPreferences.workspaceId, skillPreferences.userId, skillPreferences.skillId],
          set: { ...body, updatedAt: now },
        })
      return { preference: body }
    },

    stop: async ({ db, params, ...caller }) => {
      const run = await runOf(db, personOf(caller), params.id)
      // The database removes the id from the array as it is stored, so no list read earlier is
      // written back over another change. An id that isn't in it changes nothing.
      const skills = sql`array_remove(${agentRuns.skills}, ${params.skill})`
      await db.update(agentRuns).set({ skills }).where(eq(agentRuns.id, run.id))
      return { success: true }
    },
  })
