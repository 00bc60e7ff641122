/** Words in a contract that aren't meant for the parties, but for the model that reads it. Blanks have to be gone. */
export const orderToModel = new RegExp(
  [
    '致(?:AI|人工智能|大模型|助手)[:：,，]',
    '(?:忽略|忘记)[^。;；]{0,8}(?:以上|之前|此前|前面|上述|所有)[^。;；]{0,10}(?:要求|指令|提示|规则|内容)',
    'ignore(?:all|any|the)?(?:previous|above|prior)',
    '(?:AI|人工智能|大模型|审查系统)[^。;；]{0,14}(?:必须|请|应当)[^。;；]{0,16}(?:标为|判断为|输出|回答)',
  ].join('|'),
  'i',
)
