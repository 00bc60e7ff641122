/*
 * Lists the settings and account pages as shortcuts, each with a rank, a subtitle, a path and
 * keywords in Chinese and English, and states which paths the agent gets as read-only. It is plain
 * data: `satisfies` checks it against PageIndex while its own narrower type is kept.
 */
import type { PageIndex } from '../page-index-type.ts'
import { PreferenceNames } from './preferences.ts'

/**
 * Only the two entries that open a tab by query carry a title, taken from PreferenceNames. They
 * share the path `/settings` with the first entry, so the path without its query can't tell the
 * three apart. Ids and ranks are distinct throughout.
 */
export const accountIndex = {
  shortcuts: [
    {
      rank: 35,
      id: 'settings',
      subtitle: '系统和工作区设置',
      path: '/settings',
      keywords: ['配置', '偏好', 'setting'],
    },
    {
      rank: 50,
      id: 'profile',
      subtitle: '头像、姓名与邮箱',
      path: '/settings/account/profile',
      keywords: ['账户设置', '我的', '显示名称', '绑定邮箱', 'profile'],
    },
    {
      rank: 51,
      id: 'security',
      subtitle: '密码、两步验证与登录设备',
      path: '/settings/account/security',
      keywords: [
        ...['修改密码', '登录密码', '更改密码', '重置密码', '两步验证', 'MFA', '登录设备', '登录有效期', '会话超时'],
        ...['IP 白名单', '安全日志', '登录方式', '扫码登录', 'password', 'security'],
      ],
    },
    {
      rank: 52,
      id: 'notification-settings',
      subtitle: '邮件、浏览器与手机通知',
      path: '/settings/account/notifications',
      keywords: ['邮件通知', '浏览器通知', '推送', '通知频率', '提醒设置', 'notification'],
    },
    {
      rank: 53,
      id: 'data-privacy',
      subtitle: '导出数据、注销账户',
      path: '/settings/account/data-privacy',
      keywords: ['导出我的数据', '备份', '注销账号', '删除账户', '隐私', 'privacy'],
    },
    {
      rank: 54,
      id: 'appearance',
      title: PreferenceNames.appearance,
      subtitle: '主题、字号与简繁切换',
      path: '/settings?tab=appearance',
      keywords: ['语言设置', '语言', '暗色模式', '深色模式', '主题色', '字体大小', '繁体', 'theme', 'language', 'dark'],
    },
    {
      rank: 55,
      id: 'navigation',
      title: PreferenceNames.navigation,
      subtitle: '默认首页、功能模块与侧边栏',
      path: '/settings?tab=navigation',
      keywords: ['侧边栏导航', '菜单设置', '菜单顺序', '登录后打开', 'sidebar'],
    },
  ],
  agent: {
    settings: { kind: 'read_only', paths: ['/me', '/settings'] },
  },
} satisfies PageIndex
