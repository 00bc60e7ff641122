/**
 * Works out which workspace a request names, and whether its path needs one at all. The query
 * parameter wins over the path segment, and both over a JSON body; blank values count as missing,
 * and null means that the request names none.
 */
const nonBlank = (value: unknown): string | null => (typeof value === 'string' && value.trim()) || null

const notIds = ['bank-card-preview', 'location-preview', 'smart-fill']

function fromPath(path: string): string | null {
  const url = new URL(path, 'https://placeholder.invalid')
  const query = nonBlank(url.searchParams.get('workspace_id'))
  if (query) return query
  const segment = /^\/api\/workspaces\/([^/]+)/.exec(url.pathname)?.[1]
  // `/api/workspaces/smart-fill` has a route name where an id would stand, so the path gives null
  // and the body is still asked.
  return segment && !notIds.includes(segment) ? decodeURIComponent(segment) : null
}

function fromBody(body: unknown): string | null {
  if (typeof body !== 'string') return null
  try {
    const record = JSON.parse(body) as Record<string, unknown> | null
    // The body may be the JSON word `null`, hence the optional chaining.
    return nonBlank(record?.p_workspace_id) ?? nonBlank(record?.workspace_id)
  } catch {
    return null
  }
}

/** The workspace that a request names by itself. */
export const workspaceIdFromRequest = (path: string, body?: unknown): string | null => fromPath(path) ?? fromBody(body)

const withoutWorkspace = [
  '/api/auth/',
  '/api/public/',
  '/api/admin/',
  '/api/prompt-modules',
  '/api/workspaces',
  '/api/workspace-members',
  // These belong to the user, who may not have joined any company yet.
  '/api/invitations/',
  '/api/announcements',
  '/api/notifications',
  '/api/push-tokens',
]

export const needsWorkspace = (path: string): boolean => !withoutWorkspace.some((prefix) => path.startsWith(prefix))
