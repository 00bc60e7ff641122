import { useEffect, useEffectEvent } from 'react'
import { useSearchParams } from 'react-router'
import { withParameters } from '#client/core/with-parameters.ts'
import { takeHandedFiles } from '#client/shell/assistant/handed-files.ts'
import { attachFiles } from '../conversations/attachments.ts'

/**
 * What was photographed on another page stands with the next question. A link that asks for the camera can only open
 * the page: browsers let nothing but a tap open it.
 */
export function useHandedFiles(isReady: boolean): void {
  const [parameters, setParameters] = useSearchParams()
  const asksForCamera = parameters.has('action')
  const forget = useEffectEvent(() => setParameters(withParameters({ action: null }), { replace: true }))
  useEffect(() => {
    if (asksForCamera) forget()
  }, [asksForCamera])
  useEffect(() => {
    const files = isReady ? takeHandedFiles() : []
    if (files.length > 0) void attachFiles(files)
  }, [isReady])
}
