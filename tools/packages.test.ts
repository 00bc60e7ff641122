/*
 * Holds the versions in package.json to two rules, so that an update against either fails the
 * tests.
 */
import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'

const packages = JSON.parse(readFileSync(new URL('../package.json', import.meta.url), 'utf8'))

it('names one version of each package, since some places rest on what a library promises to nobody', () => {
  const { dependencies, devDependencies, optionalDependencies } = packages
  const versions = Object.entries<string>({ ...dependencies, ...devDependencies, ...optionalDependencies })
  // `1.2.3` and `1.2.3-beta.1` pass; a range such as `^1.2.3` shows up in the failure with its
  // package.
  expect(versions.filter(([, version]) => !/^\d+\.\d+\.\d+(-[\w.]+)?$/.test(version))).toEqual([])
})

it('keeps the embedded database at the major version that wrote everybody’s books, since the next one can’t open them', () => {
  const databases = Object.entries<string>(packages.optionalDependencies).filter(([name]) => name.includes('postgres'))
  // An empty set fails as well, so the package can't vanish unnoticed.
  expect(new Set(databases.map(([, version]) => version.split('.')[0]))).toEqual(new Set(['18']))
})
