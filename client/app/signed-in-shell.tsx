import { AppShell } from '#client/shell/app-shell.tsx'

/** Everything behind the sign-in, in a module of its own. */
export default AppShell
