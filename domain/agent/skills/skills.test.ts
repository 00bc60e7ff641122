/*
 * Holds the rules that the skill definitions must keep but the types cannot express. It checks the
 * finished manifests as other modules import them, so a row added to either catalogue is covered
 * without a new test.
 */
import { expect, it } from 'vitest'
import { LitigationPlaybooks } from './litigation-playbooks.ts'
import { defineWorkspaceSkill, LitigationStages, type SkillManifest } from './skill-manifest.ts'
import { WorkspaceSkillManifests } from './workspace-skills.ts'

/**
 * Playbooks and the skills inside them count alike here, each as an entry of its own.
 */
const all = [...WorkspaceSkillManifests, ...LitigationPlaybooks.flatMap((one) => [one, ...(one.skills ?? [])])]

it('has a playbook for each stage of a case, whose rights cover those of its skills', () => {
  // Compares order as well as content, so a playbook out of place fails too.
  expect(LitigationPlaybooks.map(({ workflowStages: [stage] }) => stage)).toEqual(LitigationStages)
  for (const { skills = [], requiredCapabilities: granted, ...playbook } of LitigationPlaybooks) {
    expect(granted).toContain('litigation.case.context')
    expect(granted).toEqual(expect.arrayContaining(skills.flatMap((skill) => skill.requiredCapabilities)))
    expect(playbook).toMatchObject({ kind: 'composable', activationPolicy: 'disabled', runtimeStatus: 'catalog_only' })
  }
})

it('confirms whatever writes, and can be changed by nobody', () => {
  for (const skill of all.filter(({ readOnly }) => !readOnly)) {
    expect(skill).toMatchObject({ requiresActionPlan: true, requiresConfirmation: true })
  }
  for (const skill of all) {
    // Object.isFrozen is true for strings and booleans, so in effect this looks at the arrays.
    expect(Object.isFrozen(skill) && Object.values(skill).every(Object.isFrozen), skill.id).toBe(true)
  }
  // A repeated id would make the set smaller than the list.
  expect(new Set(all.map(({ id }) => id)).size).toBe(all.length)
})

it('lets no definition set what is fixed', () => {
  // The cast is needed because the spread widens both overrides to plain strings.
  const given = { ...WorkspaceSkillManifests[0], kind: 'composable', runtimeStatus: 'catalog_only' } as SkillManifest
  expect(defineWorkspaceSkill(given)).toMatchObject({ kind: 'atomic', runtimeStatus: 'runtime_ready' })
})
