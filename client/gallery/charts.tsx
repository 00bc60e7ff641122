import { Activity, useState } from 'react'
import { Bar, BarChart, CartesianGrid, Legend, Line, LineChart, Tooltip, XAxis, YAxis } from 'recharts'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { type ChartConfig, ChartContainer, ChartLegend, ChartTooltip, seriesColour } from '#client/ui/chart.tsx'
import { Section } from './section.tsx'

const months = [
  { month: '10 月', 收入: 620, '成本 与费用': 480 },
  { month: '11 月', 收入: 710, '成本 与费用': 530 },
  { month: '12 月', 收入: 980, '成本 与费用': 690 },
  { month: '1 月', 收入: 540, '成本 与费用': 510 },
  { month: '2 月', 收入: 430, '成本 与费用': 460 },
  { month: '3 月', 收入: 860, '成本 与费用': 602 },
]
const income = '收入'
const costs = '成本 与费用'
const config: ChartConfig = {
  [income]: { label: '收入', color: 'hsl(var(--chart-1))' },
  [costs]: { label: '成本与费用', color: 'hsl(var(--chart-3))' },
}

export default function Charts() {
  const [shown, setShown] = useState(true)
  return (
    <Section title="图表">
      <div>
        <Button variant="outline" onClick={() => setShown((now) => !now)}>
          {shown ? '隐藏图表' : '显示图表'}
        </Button>
      </div>
      <Activity mode={shown ? 'visible' : 'hidden'}>
        <div className="grid gap-4 lg:grid-cols-2">
          <Card>
            <CardHeader>
              <CardTitle>收支（千元）</CardTitle>
            </CardHeader>
            <CardContent>
              <ChartContainer config={config}>
                <BarChart data={months}>
                  <CartesianGrid vertical={false} />
                  <XAxis dataKey="month" tickLine={false} axisLine={false} />
                  <YAxis width={36} tickLine={false} axisLine={false} />
                  <Tooltip content={<ChartTooltip />} />
                  <Legend content={<ChartLegend />} />
                  <Bar dataKey={income} fill={seriesColour(income)} radius={3} animationDuration={180} />
                  <Bar dataKey={costs} fill={seriesColour(costs)} radius={3} animationDuration={180} />
                </BarChart>
              </ChartContainer>
            </CardContent>
          </Card>
          <Card>
            <CardHeader>
              <CardTitle>收入趋势</CardTitle>
            </CardHeader>
            <CardContent>
              <ChartContainer config={config}>
                <LineChart data={months}>
                  <CartesianGrid vertical={false} />
                  <XAxis dataKey="month" tickLine={false} axisLine={false} />
                  <YAxis width={36} tickLine={false} axisLine={false} />
                  <Tooltip content={<ChartTooltip indicator="line" />} />
                  <Line
                    dataKey={income}
                    stroke={seriesColour(income)}
                    strokeWidth={2}
                    dot={false}
                    animationDuration={180}
                  />
                </LineChart>
              </ChartContainer>
            </CardContent>
          </Card>
        </div>
      </Activity>
    </Section>
  )
}
