import { useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import { Desk, Paper } from '#client/ui/paper.tsx'
import { ProgressSteps } from '#client/ui/progress-steps.tsx'
import { Segments } from '#client/ui/segments.tsx'
import { Steps } from '#client/ui/steps.tsx'
import { Section } from './section.tsx'

const steps = [{ title: '选择类型', outcome: '仓库租赁合同' }, { title: '填写信息' }, { title: '预览生成' }]
const tones = [
  { value: '1', label: '第1封', note: '礼貌提醒', tone: 'info' },
  { value: '2', label: '第2封', note: '正式警告', tone: 'warning' },
  { value: '3', label: '第3封', note: '最后通牒', tone: 'destructive' },
] as const

/** What wizards are made of that write a paper. */
export function Papers() {
  const [step, setStep] = useState(1)
  const [tone, setTone] = useState<string>('1')
  return (
    <Section title="向导和纸张">
      <ProgressSteps label="任务进度" steps={['载入底稿', '填报确认', '门户填报', '受理归档']} current={1} />
      <div className="grid gap-3 md:grid-cols-2">
        <div className="rounded-card border">
          <Steps steps={steps} current={step} onGoBack={setStep}>
            <div className="grid justify-items-start gap-3">
              <Segments label="语气" value={tone} options={tones} onChange={setTone} className="h-12 w-full" />
              <Button type="button" onClick={() => setStep(Math.min(step + 1, 2))}>
                下一步
              </Button>
            </div>
          </Steps>
        </div>
        <div className="grid h-80">
          <Desk>
            <Paper
              label="仓库租赁合同"
              current="rent"
              lines={[
                ['# 仓库租赁合同'],
                [''],
                ['## 第一条　租金'],
                [
                  '　　月租金为',
                  { name: 'rent', label: '月租金', value: '19,000.00元' },
                  '，押金为',
                  { name: 'deposit', label: '押金', value: '' },
                  '。',
                ],
                [''],
                ['甲方（盖章）：\t乙方（盖章）：'],
              ]}
            />
          </Desk>
        </div>
      </div>
    </Section>
  )
}
