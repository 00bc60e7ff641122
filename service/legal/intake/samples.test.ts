import { readdirSync, readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { textOf } from '../reading/paragraphs.ts'
import { factsIn } from './by-rules.ts'

const folder = new URL('samples/', import.meta.url)

it.each(readdirSync(folder))('reads %s as people would', (name) => {
  const [contract = '', reading = ''] = readFileSync(new URL(name, folder), 'utf8').split('=====\n')
  expect(factsIn(textOf([contract]))).toEqual(JSON.parse(reading))
})
