import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Avatar, AvatarFallback, AvatarImage } from '#client/ui/avatar.tsx'
import { userFacts } from '#domain/account/user-facts.ts'

export function useUserFacts() {
  const { user } = useAuth()
  return userFacts(user, useWorkspace().currentMember)
}

/** Who is signed in, with what belongs to it in lines below the name. */
export function Person({ lines }: { lines: readonly string[] }) {
  const { user } = useAuth()
  const { name } = useUserFacts()
  return (
    <div className="flex min-w-0 flex-1 items-center gap-3">
      <Avatar>
        <AvatarImage src={user?.avatar_url} alt="" />
        <AvatarFallback className="text-base">{[...name][0]}</AvatarFallback>
      </Avatar>
      <div className="min-w-0">
        <p className="truncate font-semibold text-base leading-6">{name}</p>
        {lines.map((line) => (
          <p key={line} className="truncate text-muted-foreground text-xs">
            {line}
          </p>
        ))}
      </div>
    </div>
  )
}
