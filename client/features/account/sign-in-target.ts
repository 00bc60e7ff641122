import type { NavigateFunction } from 'react-router'

/** Where a person wanted to go before signing in: only places inside the app; anything else leads home. */
export function resolveSignInTarget(target: string | null): string {
  const isInside = !!target && /^\/(?![/\\])/.test(target)
  return isInside && target !== '/' ? target : '/dashboard'
}

export const goToSignInTarget = (target: string | null, navigate: NavigateFunction): void => {
  void navigate(resolveSignInTarget(target), { replace: true })
}

/** Carries the target along to another page for visitors. */
export const withTarget = (path: string, target: string | null): string =>
  target && target !== '/' ? `${path}?redirect=${encodeURIComponent(target)}` : path
