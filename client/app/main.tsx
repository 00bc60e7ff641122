import '#client/ui/theme.css'
import { createRoot } from 'react-dom/client'
import { provideConsolePages } from '#client/shell/menus/console-pages.ts'
import { providePages } from '#client/shell/pages.ts'
import { AppRoot } from './app-root.tsx'
import { consolePages, openPageAt, publicPages, workspacePages } from './pages.ts'
import { startUp } from './start-up.ts'

startUp()
providePages(workspacePages, publicPages)
provideConsolePages(consolePages)

/** Visitors get their page's scripts along with the first one: with them at hand, no loading indicator comes before it. */
const firstPage = openPageAt(location.pathname)?.load()
const notForLong = new Promise((resolve) => setTimeout(resolve, 300))

const root = document.getElementById('root')
const draw = () => root && createRoot(root).render(<AppRoot />)
Promise.race([firstPage, notForLong]).then(draw, draw)
