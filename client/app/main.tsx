import '#client/ui/theme.css'
import { createRoot } from 'react-dom/client'
import { provideConsolePages } from '#client/shell/menus/console-pages.ts'
import { providePages } from '#client/shell/pages.ts'
import { AppRoot } from './app-root.tsx'
import { consolePages, publicPages, workspacePages } from './pages.ts'
import { startUp } from './start-up.ts'

startUp()
providePages(workspacePages, publicPages)
provideConsolePages(consolePages)

const root = document.getElementById('root')
if (root) createRoot(root).render(<AppRoot />)
