/*
 * Holds the words of the landing navigation and its site menu, looked up by locale. The English
 * set also serves as the type of the others, so a key added there has to be added to both Chinese
 * sets before the code type-checks.
 */
import type { SiteLocale } from '#domain/sites.ts'

/**
 * Left without "as const" so that its values are typed as plain strings; with literal types no
 * translation would fit.
 */
const english = {
  features: 'Features',
  demo: 'Product tour',
  integrations: 'Integrations',
  comparison: 'Scope',
  download: 'Download',
  docs: 'Documentation',
  sites: 'Sites',
  productSites: 'Zelmora product',
  otherSites: 'Independent sites',
  login: 'Log in',
  register: 'Sign up',
  dashboard: 'Open workspace',
}

export const LandingNavTexts: Readonly<Record<SiteLocale, typeof english>> = {
  'en-US': english,
  'zh-CN': {
    features: '功能特点',
    demo: '产品演示',
    integrations: '企业连接',
    comparison: '功能清单',
    download: '下载应用',
    docs: '文档中心',
    sites: '站点导航',
    productSites: 'Zelmora 产品',
    otherSites: '独立与区域站点',
    login: '登录',
    register: '免费注册',
    dashboard: '进入工作区',
  },
  'zh-TW': {
    features: '功能特色',
    demo: '產品導覽',
    integrations: '企業連接',
    comparison: '功能清單',
    download: '下載應用',
    docs: '文件中心',
    sites: '站點導覽',
    productSites: 'Zelmora 產品',
    otherSites: '獨立與區域站點',
    login: '登入',
    register: '免費註冊',
    dashboard: '進入工作區',
  },
}
