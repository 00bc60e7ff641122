// The desktop application for Linux: `npm run desktop -- https://address-of-the-product`.
import { homedir } from 'node:os'
import { join } from 'node:path'
import { openShell } from './shell.ts'

const [url = 'http://127.0.0.1:8787'] = process.argv.slice(2)
const folder = process.env.DESKTOP_DATA ?? join(homedir(), '.local/share/zelmora-desktop')
const portalUrl = process.env.TAX_PORTAL_URL
const { page, close } = await openShell({ url, folder, portalUrl })
/**
 * The process exits whether or not closing succeeds, so a failed close cannot keep it alive.
 * Closing the page takes the same way out as the two signals.
 */
const leave = () => close().finally(() => process.exit())
page.once('close', leave)
for (const signal of ['SIGINT', 'SIGTERM']) process.once(signal, leave)
