/* Under which names files about people have what all of them tell. */

export const nameColumns = ['姓名', '员工姓名', '职工姓名', '人员姓名'] as const

export const idNumberColumns = [
  '身份证号',
  '身份证号码',
  '身份证',
  '证件号码',
  '证件号',
  '身份证件号码',
  '公民身份号码',
] as const

export const departmentColumns = ['部门', '所属部门', '所在部门', '部门名称'] as const

/** What no tax rests on and the staff register knows or doesn't keep. */
export const unneededOfPeople =
  /^(序号|编号|工号|员工编号|.*部门|职位|职务|岗位|性别|年龄|手机.*|联系.*|电话|.*银行.*|开户.*|.*卡号|.*账号|(领款人|本人|员工)?签[名字])$/
