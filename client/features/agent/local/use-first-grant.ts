import { useCallback, useEffect, useState } from 'react'
import { getLocalPolicyStatus, LOCAL_POLICY_CHANGED } from '#client/core/native/local-executor.ts'
import type { LocalDirectoryGrant } from '#domain/agent/local/desktop.ts'

/** The folder in which the agent of this machine works. It may also change in windows of the application itself. */
export function useFirstGrant(): [grant: LocalDirectoryGrant | undefined, readAgain: () => Promise<void>] {
  const [grant, setGrant] = useState<LocalDirectoryGrant>()
  const readAgain = useCallback(
    () =>
      getLocalPolicyStatus().then(
        ({ grants }) => setGrant(grants[0]),
        () => undefined,
      ),
    [],
  )
  useEffect(() => {
    void readAgain()
    const events = [LOCAL_POLICY_CHANGED, 'focus']
    for (const event of events) window.addEventListener(event, readAgain)
    return () => {
      for (const event of events) window.removeEventListener(event, readAgain)
    }
  }, [readAgain])
  return [grant, readAgain]
}
