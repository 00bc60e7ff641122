import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'

/** Before companies are closed to their members: whether the operator is one of them. */
export function OwnCompanyWarning({ companies }: { companies: readonly { id: string; name: string }[] }) {
  const { workspaces } = useWorkspace()
  const own = companies.filter(({ id }) => workspaces.some((workspace) => workspace.id === id))
  if (own.length === 0) return null
  return (
    <strong className="mt-2 block text-destructive">
      您自己也是{own.map(({ name }) => `「${name}」`).join('')}的成员，操作后将无法再进入。
    </strong>
  )
}
