/*
 * Defines two secrecy contracts, one between businesses that both disclose something and one with
 * an employee. Both are of type nda, so the same optional clauses are offered for them: notices
 * and personal-data. Switches in the text have the form {{name?text if yes|text if no}}.
 */
import { contract, day, number, partiesAs, text, yesOrNo } from './parts.ts'

/**
 * Either side may disclose, so the clauses speak of 披露方 and 接收方 instead of 甲方 and 乙方. Both halves
 * of returns_papers complete the same sentence: the papers are given back or destroyed, and the
 * copies go in either case.
 */
export const mutualSecrecy = contract({
  id: 'mutual-secrecy',
  name: '保密协议',
  description: '洽谈合作前双方互相保密，终止后继续有效',
  category: 'legal',
  version: 1,
  contract_type: 'nda',
  roles: ['披露方一', '披露方二'],
  subject: '相互披露信息的保密事宜',
  variables: [
    ...partiesAs(['披露方一', '披露方二']),
    text('purpose', '披露目的', { description: '如：洽谈仓储合作' }),
    day('begins', '生效日期'),
    number('years', '保密年限', { description: '如：3' }),
    yesOrNo('returns_papers', '结束后归还资料'),
  ],
  clauses: `
## 保密信息
双方为{{purpose}}相互披露信息。保密信息是指一方以任何形式向对方披露的、不为公众所知悉的技术、经营和客户信息。
以下信息不属于保密信息：已经公开的；接收方在披露前已经合法掌握的；接收方独立开发或者从有权披露的第三人处合法取得的。
## 保密义务
接收方只能为上述目的使用保密信息，只能向确有必要知悉并负有同等保密义务的人员披露，并应当采取不低于保护自己商业秘密的措施。
依照法律或者有权机关的要求必须披露的，接收方应当在法律允许的范围内提前通知披露方，并只披露必要的部分。
## 保密期限
本协议自{{begins}}起生效，保密义务持续{{years}}年，不因洽谈终止而解除。属于商业秘密的信息，在其公开之前始终应当保密。
## 资料的处理
洽谈结束后，接收方应当在十日内{{returns_papers?归还载有保密信息的资料，并删除电子副本|销毁载有保密信息的资料，包括电子副本}}，法律要求保存的除外。
## 权利归属
披露保密信息不构成对任何知识产权的转让或者许可，也不使任何一方负有订立进一步合同的义务。
## 违约责任
一方违反本协议的，应当立即停止并采取补救措施，赔偿对方因此受到的损失，包括为制止违约行为所支付的合理费用。`,
})

/**
 * isWithPerson makes contract() cite the 劳动合同法, ask for an identity card number and let 乙方 sign
 * without a seal. The disputes given here replace the usual clause, which would go straight to the
 * court at 甲方's place, while labour disputes go to arbitration first. The no half of has_devices
 * is empty, so without devices the sentence just goes on.
 */
export const staffSecrecy = contract({
  id: 'staff-secrecy',
  name: '员工保密和成果归属协议',
  description: '与接触商业秘密的员工签订，约定保密和职务成果',
  category: 'hr',
  version: 1,
  contract_type: 'nda',
  roles: ['用人单位', '员工'],
  subject: '保密和职务成果的归属',
  disputes: '双方协商解决；协商不成的，依法申请劳动争议仲裁；对裁决不服的，向人民法院提起诉讼',
  isWithPerson: true,
  variables: [
    text('own_name', '用人单位名称', { auto_fill_from: 'workspace.name' }),
    text('own_code', '统一社会信用代码', {
      required: false,
      auto_fill_from: 'workspace.unified_social_credit_code',
    }),
    text('own_address', '注册地址', { required: false, auto_fill_from: 'workspace.registered_address' }),
    text('other_name', '员工姓名'),
    text('other_code', '身份证号码', { required: false }),
    text('other_address', '员工住址', { required: false }),
    text('position', '所任岗位'),
    text('secrets', '接触的秘密', { description: '如：客户名单、报价和产品配方' }),
    day('begins', '生效日期'),
    yesOrNo('has_devices', '配发办公设备'),
  ],
  clauses: `
## 保密内容
乙方担任{{position}}岗位，在工作中会接触甲方的以下商业秘密：{{secrets}}。乙方因工作知悉的其他不为公众所知悉并经甲方采取保密措施的信息，同样应当保密。
## 保密义务
乙方只能为履行职务使用商业秘密，未经甲方书面同意，不得向他人披露，也不得带离工作场所或者转存到个人设备和账号。
乙方的保密义务自{{begins}}起生效，劳动关系结束后继续有效，直至有关信息依法公开。
## 职务成果
乙方为完成工作任务或者主要利用甲方的物质技术条件所完成的成果，其知识产权归甲方所有，法律规定属于乙方的署名等权利除外。
## 离职时的交接
劳动关系结束时，乙方应当交还载有商业秘密的全部资料{{has_devices?和配发的办公设备|}}，并删除个人持有的副本。
## 违约责任
乙方违反本协议给甲方造成损失的，依法承担赔偿责任。本协议不约定由乙方承担的违约金。`,
})
