import type { ReactNode } from 'react'
import { BrandMark } from '#client/shell/brand-mark.tsx'
import { Card, CardContent, CardHeader } from '#client/ui/card.tsx'

const features = ['AI 智能识别票据，自动记账', '一键生成财务报表', '多工作区，安全多租户']

interface EntryLayoutProps {
  title: string
  subtitle: ReactNode
  children: ReactNode
}

/** The frame of the pages that visitors pass on their way in. */
export function EntryLayout({ title, subtitle, children }: EntryLayoutProps) {
  return (
    <div className="grid min-h-dvh bg-background lg:grid-cols-[2fr_3fr]">
      <aside className="hidden flex-col justify-between border-r bg-sidebar p-10 text-sidebar-foreground lg:flex">
        <BrandMark showName nameClassName="text-lg" />
        <div className="grid gap-5">
          <p className="text-balance font-semibold text-2xl tracking-tight">智能财务管理系统</p>
          <ul className="grid gap-2.5 text-body text-muted-foreground">
            {features.map((feature) => (
              <li key={feature}>{feature}</li>
            ))}
          </ul>
        </div>
        <span />
      </aside>
      <main className="flex flex-col items-center justify-center gap-6 px-4 py-10">
        <div className="grid justify-items-center gap-1 lg:hidden">
          <BrandMark showName nameClassName="text-lg" />
          <p className="text-muted-foreground text-sm">智能财务管理系统</p>
        </div>
        <Card className="w-full max-w-sm">
          <CardHeader>
            <h1 className="font-semibold text-xl tracking-tight">{title}</h1>
            <div className="text-muted-foreground text-sm">{subtitle}</div>
          </CardHeader>
          <CardContent className="grid gap-4">{children}</CardContent>
        </Card>
      </main>
    </div>
  )
}
