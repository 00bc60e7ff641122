/*
 * Signs out once `confirmSigningOut` agrees, then shows a toast and leads to `/auth`.
 */
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { confirmSigningOut } from './tabs/leave-work.tsx'

/** Asks before typed text is lost. */
export function useSignOut() {
  const { signOut } = useAuth()
  const navigate = useNavigate()
  const [isLeaving, setLeaving] = useState(false)
  const leave = async () => {
    if (!(await confirmSigningOut())) return
    // Set after the answer, so `isLeaving` stays false while the question is open or when it is
    // declined.
    setLeaving(true)
    await signOut()
    setLeaving(false)
    toast('已退出登录', { variant: 'success' })
    void navigate('/auth')
  }
  return { isLeaving, leave: () => void leave() }
}
