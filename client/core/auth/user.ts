/*
 * Turns the account service's profile answer into the record the session store holds.
 * userFromProfile fills missing values with defaults and picks a picture, drawn from initials
 * where no web address is given. It builds a new object on each call, so loadProfile in session.ts
 * asks isSameRecord whether to keep the previous one.
 */
import type { Profile } from '#domain/account/api.ts'
import { LARGEST_FILE } from '#domain/files.ts'

export type AuthUser = Pick<
  Profile,
  'id' | 'email' | 'name' | 'is_super_admin' | 'is_operator' | 'zuzezu_user_id' | 'max_upload_size_bytes'
> & {
  avatar_url: string
}

/** Drawn here, so that no name leaves the machine for a picture. */
export function initialsAvatar(name: string): string {
  const words = name.trim().split(/\s+/)
  // Spreading splits by code point, so a surrogate pair stays whole: "Ada May King" gives "AM",
  // "张小明" gives "张小", an empty name nothing.
  const initials = words.length > 1 ? words.slice(0, 2).map((word) => [...word][0]) : [...(words[0] ?? '')].slice(0, 2)
  // These characters would break the SVG markup, into which the text goes unescaped.
  const text = initials.join('').toUpperCase().replace(/[&<>]/g, '')
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="128" height="128"><rect width="128" height="128" fill="#2D5BDE"/><text x="64" y="64" dy=".35em" text-anchor="middle" font-family="sans-serif" font-size="52" font-weight="700" fill="#fff">${text}</text></svg>`
  return `data:image/svg+xml,${encodeURIComponent(drawing)}`
}

function avatarOf({ avatar_url, name, email }: Profile): string {
  if (!avatar_url?.startsWith('http')) return initialsAvatar(name || (email ?? '').split('@')[0] || '')
  if (!avatar_url.includes('/uploads/')) return avatar_url
  return `${avatar_url}${avatar_url.includes('?') ? '&' : '?'}_v=2`
}

export const userFromProfile = (profile: Profile): AuthUser => ({
  id: profile.id,
  email: profile.email ?? '',
  name: profile.name ?? null,
  avatar_url: avatarOf(profile),
  is_super_admin: profile.is_super_admin ?? false,
  is_operator: profile.is_operator ?? false,
  zuzezu_user_id: profile.zuzezu_user_id ?? null,
  max_upload_size_bytes: profile.max_upload_size_bytes ?? LARGEST_FILE,
})

/**
 * Compares with ===, field by field, so a field holding an object would count as changed after
 * every fetch.
 */
export const isSameRecord = (a: AuthUser | null, b: AuthUser): boolean =>
  a !== null && (Object.keys(b) as (keyof AuthUser)[]).every((field) => a[field] === b[field])
