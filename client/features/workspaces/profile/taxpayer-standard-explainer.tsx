import type { ReactNode } from 'react'

const Block = ({ title, children }: { title: string; children: ReactNode }) => (
  <div>
    <p className="font-medium">{title}</p>
    <ul className="list-disc pl-5 text-muted-foreground">{children}</ul>
  </div>
)

/** That a company's kind of taxpayer says nothing about its accounting standard. */
export const TaxpayerStandardExplainer = () => (
  <aside className="grid gap-2.5 rounded-card border bg-muted/30 p-3 text-sm sm:col-span-2">
    <h4 className="font-semibold text-body">纳税人类型与会计准则的关系</h4>
    <p>
      这是两个<strong>完全独立</strong>的概念，不要混淆：
    </p>
    <div className="grid gap-3 sm:grid-cols-2">
      <Block title="纳税人类型（增值税管辖）">
        <li>判断标准：年应征增值税销售额是否≥500万元</li>
        <li>影响范围：增值税税率、申报频率</li>
      </Block>
      <Block title="会计准则（财务会计管辖）">
        <li>判断标准：企业规模（按《中小企业划型标准规定》，不同行业标准不同）和企业性质</li>
        <li>影响范围：会计科目设置、报表格式、信息披露要求</li>
      </Block>
    </div>
    <div className="grid gap-1 rounded-card bg-background p-2.5">
      <p className="font-medium">实际组合示例：</p>
      <p>
        ✅ 年销售额600万的<strong>一般纳税人</strong> + 执行<strong>小企业会计准则</strong>（如果符合小型企业标准）
      </p>
      <p>
        ✅ 年销售额300万的<strong>小规模纳税人</strong> + 执行<strong>企业会计准则</strong>（如果是金融机构或上市公司）
      </p>
    </div>
    <p>
      💡 <strong>关键点</strong>：选择会计准则时，应查看企业是否符合所在行业的"小型企业"标准，而非简单看纳税人类型。
    </p>
  </aside>
)
