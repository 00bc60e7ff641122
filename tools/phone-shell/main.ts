// The phone application in a window on this machine: see the README beside it.
import { homedir } from 'node:os'
import { join } from 'node:path'
import { parseArgs } from 'node:util'
import { openPhoneShell } from './shell.ts'

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { picture: { type: 'string' }, code: { type: 'string' } },
})
const folder = process.env.PHONE_DATA ?? join(homedir(), '.local/share/zelmora-phone')
const { page } = await openPhoneShell(positionals[0] ?? 'http://127.0.0.1:8787', folder, values)
const leave = () =>
  page
    .context()
    .close()
    .finally(() => process.exit())
page.once('close', leave)
for (const signal of ['SIGINT', 'SIGTERM']) process.once(signal, leave)
