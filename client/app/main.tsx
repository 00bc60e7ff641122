import '#client/ui/theme.css'
import { createRoot } from 'react-dom/client'
import { providePages } from '#client/shell/pages.ts'
import { AppRoot } from './app-root.tsx'
import { workspacePages } from './pages.ts'
import { startUp } from './start-up.ts'

startUp()
providePages(workspacePages)

const root = document.getElementById('root')
if (root) createRoot(root).render(<AppRoot />)
