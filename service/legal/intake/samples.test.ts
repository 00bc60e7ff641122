/*
 * Holds the rules against contracts whose right reading is known: samples with their expected
 * facts, and the house's own templates, filled in and read back.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { contractLines, textOfLines } from '#domain/legal/templates/compose.ts'
import { textOf } from '../reading/paragraphs.ts'
import { templates } from '../templates/library/index.ts'
import { contradictionsIn } from '../terms/contradictions.ts'
import { factsIn } from './by-rules.ts'

const folder = new URL('samples/', import.meta.url)

it.each(readdirSync(folder))('reads %s as people would', (name) => {
  // The contract comes first, then a line of `=====`, then the facts as JSON. They must match in
  // full, so a fact too many fails as well.
  const [contract = '', reading = ''] = readFileSync(new URL(name, folder), 'utf8').split('=====\n')
  expect(factsIn(textOf([contract]))).toEqual(JSON.parse(reading))
})

it.each(templates)('knows both sides of a $name that was written here, and finds no fault with it', (template) => {
  // A variable takes its first option if it has any, otherwise the value for its type.
  const usual = { text: '若干', number: '12000', date: '2027-01-01', boolean: true }
  const values = Object.fromEntries(
    template.variables.map(({ name, type, options }) => [name, options?.[0] ?? usual[type]]),
  )
  const parties = { own_name: '杭州禾木家居贸易有限公司', other_name: '宁波海川五金有限公司' }
  const text = textOf([textOfLines(contractLines(template, { ...values, ...parties }, []))])
  const { title, a, b } = factsIn(text)
  expect([title, a?.name, b?.name]).toEqual([template.name, parties.own_name, parties.other_name])
  expect(contradictionsIn(text)).toEqual([])
})
