import { lazy, Suspense, useState } from 'react'
import { useCreateFlowState } from '../create-flow-state.ts'

const CreateWorkspaceFlow = lazy(() => import('./create-workspace-flow.tsx'))

/** Loads the flow when it is first opened and keeps it from then on, with what was typed. */
export function CreateFlowHost() {
  const { isOpen } = useCreateFlowState()
  const [wasOpened, setWasOpened] = useState(false)
  if (isOpen && !wasOpened) setWasOpened(true)
  return wasOpened ? (
    <Suspense fallback={null}>
      <CreateWorkspaceFlow />
    </Suspense>
  ) : null
}
