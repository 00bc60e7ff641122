import { InfoIcon } from '@phosphor-icons/react/Info'
import { ReceiptIcon } from '@phosphor-icons/react/Receipt'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import { AgentEmptyState } from '#client/ui/agent-empty-state.tsx'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { Card } from '#client/ui/card.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { ForbiddenState } from '#client/ui/forbidden-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { MoreBelow } from '#client/ui/more-below.tsx'
import { LoadingSkeleton, TableSkeleton } from '#client/ui/skeleton.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { Row, Section } from './section.tsx'

const say = (text: string) => () => {
  toast(text)
}

export const Feedback = () => (
  <>
    <Section title="通知">
      <div className="grid gap-3 lg:grid-cols-2">
        <Alert>
          <InfoIcon aria-hidden />
          <AlertTitle>三月申报期到 4 月 18 日</AlertTitle>
          <AlertDescription>清明假期顺延三天。</AlertDescription>
        </Alert>
        <Alert variant="destructive">
          <WarningCircleIcon aria-hidden />
          <AlertTitle>银行流水有 3 笔未匹配</AlertTitle>
          <AlertDescription>匹配后才能结账。</AlertDescription>
        </Alert>
      </div>
    </Section>
    <Section title="空白与失败">
      <div className="grid items-start gap-4 lg:grid-cols-2">
        <EmptyState
          icon={ReceiptIcon}
          title="还没有凭证"
          description="录入第一张凭证，或从银行流水生成。"
          action={{ label: '新增凭证', onClick: say('新增凭证') }}
          secondaryAction={{ label: '导入流水', onClick: say('导入流水') }}
        />
        <EmptyState
          variant="inline"
          icon={ReceiptIcon}
          title="没有符合条件的凭证"
          description="放宽日期或科目条件再试。"
        />
        <ErrorState error={new Error('连接服务超时')} onRetry={say('重试')} onBack={say('返回')} onHome={say('首页')} />
        <ErrorState variant="inline" title="余额读取失败" onRetry={say('重试')} />
        <Card>
          <ForbiddenState what="工资" />
        </Card>
        <MoreBelow what="凭证" hasFailed onReach={say('重试')} />
        <AgentEmptyState />
      </div>
    </Section>
    <Section title="加载">
      <Row>
        <LoadingIndicator />
        <LoadingIndicator size="large" tone="primary" />
        <LoadingIndicator tone="muted" />
      </Row>
      <LoadingSkeleton count={3} />
      <div className="grid items-start gap-6 lg:grid-cols-2">
        <LoadingSkeleton variant="list" count={2} />
        <LoadingSkeleton variant="table" count={3} />
        <LoadingSkeleton variant="form" />
        <LoadingSkeleton variant="detail" />
      </div>
      <TableSkeleton />
    </Section>
  </>
)
