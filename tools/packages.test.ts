import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'

it('names one version of each package, since some places rest on what a library promises to nobody', () => {
  const packages = JSON.parse(readFileSync(new URL('../package.json', import.meta.url), 'utf8'))
  const { dependencies, devDependencies, optionalDependencies } = packages
  const versions = Object.entries<string>({ ...dependencies, ...devDependencies, ...optionalDependencies })
  expect(versions.filter(([, version]) => !/^\d+\.\d+\.\d+(-[\w.]+)?$/.test(version))).toEqual([])
})
