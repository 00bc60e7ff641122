/*
 * Lists the shortcuts to the workspace settings pages, each with a subtitle, a path and further
 * words to find it by. The ranks run from 60 to 66 in the order of the list. The audit log and
 * language pages of pages.ts have no entry here.
 */
import type { PageIndex } from '../page-index-type.ts'

/**
 * Each path is also a key of workspacesPages, so moving a page means changing both. The ids don't
 * follow from the paths: '/settings/workspace/tax-calendar' has the id 'tax-calendar-settings'.
 * The first entry spreads two arrays into one, so its keywords are a flat list like the others.
 */
export const workspacesIndex = {
  shortcuts: [
    {
      rank: 60,
      id: 'workspace-general',
      subtitle: '公司名称、税号与开户银行',
      path: '/settings/workspace/general',
      keywords: [
        ...['工作区设置', '公司信息', '公司资料', '企业信息', '营业执照', '统一社会信用代码', '纳税人类型'],
        ...['纳税人识别号', '经营范围', '所有工作区', '切换公司', '切换工作区', '新建公司', '删除工作区', 'company'],
      ],
    },
    {
      rank: 61,
      id: 'workspace-accounting',
      subtitle: '会计准则、本位币、期间与汇率',
      path: '/settings/workspace/accounting',
      keywords: [
        '会计制度',
        '账务初始化',
        '会计期间',
        '外币',
        '增值税税率',
        '财务报表报送',
        '低值易耗品',
        'accounting',
      ],
    },
    {
      rank: 62,
      id: 'members',
      subtitle: '邀请同事、分配角色与权限',
      path: '/settings/workspace/members',
      keywords: ['邀请成员', '添加用户', '成员管理', '转移所有权', '角色权限', 'member', 'team'],
    },
    {
      rank: 63,
      id: 'workspace-ai',
      subtitle: 'AI 功能开关、模型与智能学习',
      path: '/settings/workspace/ai',
      keywords: ['AI 设置', '模型选择', '大模型', 'model'],
    },
    {
      rank: 64,
      id: 'agent-conversation',
      subtitle: '对话体验、记忆和安全确认',
      path: '/settings/workspace/agent-conversation',
      keywords: ['AI 对话设置', '助手设置', '记忆'],
    },
    {
      rank: 65,
      id: 'tax-calendar-settings',
      subtitle: '申报截止日期配置',
      path: '/settings/workspace/tax-calendar',
      keywords: ['申报截止日', '提醒日期', '报税提醒', '申报提醒'],
    },
    {
      rank: 66,
      id: 'workspace-view',
      subtitle: '企业认证，以及时间轴、跨境业务与薪酬模块的开关',
      path: '/settings/workspace/view',
      keywords: ['企业认证', '功能开关', '合规时间轴', '薪酬个税模块', 'view'],
    },
  ],
} satisfies PageIndex
