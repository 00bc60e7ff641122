/*
 * Compares the names that pages offer with the tools that the service really has. Only pages that
 * a route leads to are counted.
 */
import { expect, it } from 'vitest'
import { PageCapabilityCatalogue, RouteKeyByPath } from '#domain/agent/page/page-catalogue.ts'
import { toolbox } from '../routes.ts'

it('has a tool for each name that a page offers', () => {
  const standing = new Set(RouteKeyByPath.map(([, routeKey]) => routeKey))
  const offered = Object.entries(PageCapabilityCatalogue)
    .filter(([routeKey]) => standing.has(routeKey))
    .flatMap(([, { capabilities, actions }]) => [...capabilities, ...actions])
  // These two names may be offered without a tool behind them.
  const formerNames = ['bookkeeping.propose_entry', 'bookkeeping.update_draft_entry']
  expect(offered.filter((name) => !toolbox.tools.has(name) && !formerNames.includes(name))).toEqual([])
})
