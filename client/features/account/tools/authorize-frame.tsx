import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import type { ReactNode } from 'react'
import { Link } from 'react-router'
import { BrandMark } from '#client/shell/brand-mark.tsx'
import { PageTitle } from '#client/shell/page-title.tsx'
import { Badge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent } from '#client/ui/card.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { withTarget } from '../sign-in-target.ts'

const points = ['权限由工作区统一控制', '短期令牌，自动安全刷新', '不需要复制 UUID 或密码']

export const AuthorizeFrame = ({ children }: { children: ReactNode }) => (
  <div className="flex min-h-dvh flex-col bg-background">
    <header className="flex items-center justify-between border-b px-4 py-3 sm:px-8">
      <BrandMark showName />
      <Badge variant="secondary">安全授权</Badge>
    </header>
    <div className="mx-auto grid w-full max-w-6xl flex-1 items-start gap-10 px-4 py-8 sm:px-8 lg:grid-cols-[2fr_3fr] lg:py-14">
      <aside className="hidden gap-5 lg:grid">
        <Badge variant="outline" className="justify-self-start">
          Zelmora · 本机工具
        </Badge>
        <PageTitle name="安全授权" className="text-balance font-semibold text-2xl tracking-tight">
          让本机工具安全连接你的工作区
        </PageTitle>
        <p className="text-muted-foreground">
          你将在浏览器中确认账号、工作区和权限。授权完成后，受控 Desktop 或开发环境才能使用已批准的本地能力；这不是公开
          CLI 安装入口。
        </p>
        <ul className="grid gap-2.5">
          {points.map((point) => (
            <li key={point} className="flex items-center gap-2">
              <CheckCircleIcon aria-hidden className="size-5 text-primary" />
              {point}
            </li>
          ))}
        </ul>
      </aside>
      <main className="min-w-0">{children}</main>
    </div>
    <footer className="border-t px-4 py-4 text-center text-muted-foreground text-sm">
      Zelmora 安全连接 · 你可以随时在工作区设置中撤销授权
    </footer>
  </div>
)

export const AuthorizeWaitCard = ({ label }: { label: string }) => (
  <Card>
    <CardContent className="grid justify-items-center gap-2 py-12 pt-12">
      <LoadingIndicator size="large" tone="primary" label={label} />
      <p className="font-medium">{label}</p>
      <p className="text-muted-foreground text-sm">请稍候，页面会自动继续</p>
    </CardContent>
  </Card>
)

interface AuthorizeErrorCardProps {
  title: string
  message: string
  offersSignIn?: boolean
}

export const AuthorizeErrorCard = ({ title, message, offersSignIn = false }: AuthorizeErrorCardProps) => (
  <Card>
    <CardContent role="alert" className="grid justify-items-center gap-2 py-12 pt-12 text-center">
      <WarningIcon aria-hidden className="size-8 text-warning" />
      <p className="font-medium">{title}</p>
      <p className="text-muted-foreground text-sm">{message}</p>
      {offersSignIn && (
        <Button asChild className="mt-2">
          <Link to={withTarget('/auth', location.pathname + location.search)}>前往登录</Link>
        </Button>
      )}
    </CardContent>
  </Card>
)
