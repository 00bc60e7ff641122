// Writes the migration for changed tables: `npm run migration -- --name what-changed`.
import { readdirSync, rmSync } from 'node:fs'
import { root, run } from './setup.mjs'

run('npx', ['drizzle-kit', 'generate', ...process.argv.slice(2)])
// The generator compares with the newest snapshot only; each is some 7,000 lines long.
const folder = `${root}service/migrations/meta/`
const snapshots = readdirSync(folder).filter((name) => name.endsWith('_snapshot.json'))
for (const name of snapshots.sort().slice(0, -1)) rmSync(folder + name)
