-- The rules to begin with. Later ones are added as versions in the administration console, never here.
create temporary table first_rules (
  rule_key text, rule_type text, version integer, name text, description text, conditions jsonb, rate numeric,
  effective_from date, effective_to date, priority integer, title text, reference text, expected numeric, context jsonb
) on commit drop;
--> statement-breakpoint
insert into first_rules values
  ('vat.small-scale.rate.1', 'vat_rate', 1, '小规模纳税人减按1%征收', '适用3%征收率的应税销售收入，减按1%征收率征收增值税（至2027年12月31日）',
    '[{"field": "taxpayer_type", "operator": "in", "value": ["small_scale", "individual"]}]', 0.01,
    '2023-01-01', '2027-12-31', 80, '关于增值税小规模纳税人减免增值税政策的公告', '财政部 税务总局公告2023年第19号', 1000, '{"taxpayerType": "small_scale"}'),
  ('vat.small-scale.exemption.monthly', 'vat_exemption', 1, '小规模纳税人月销售额10万元以下免征', '月销售额10万元以下（按季30万元以下）免征增值税（至2027年12月31日）',
    '[{"field": "taxpayer_type", "operator": "in", "value": ["small_scale", "individual"]}, {"field": "monthly_sales", "operator": "lte", "value": 100000}]', 0,
    '2023-01-01', '2027-12-31', 90, '关于增值税小规模纳税人减免增值税政策的公告', '财政部 税务总局公告2023年第19号', 0, '{"taxpayerType": "small_scale", "monthlySales": 100000}'),
  ('vat.small-scale.rate.3', 'vat_rate', 1, '小规模纳税人征收率3%', '小规模纳税人的标准征收率为3%',
    '[{"field": "taxpayer_type", "operator": "in", "value": ["small_scale", "individual"]}]', 0.03,
    '2009-01-01', '2025-12-31', 40, '中华人民共和国增值税暂行条例', '中华人民共和国增值税暂行条例', 3000, '{"taxpayerType": "small_scale"}'),
  ('vat.small-scale.rate.3', 'vat_rate', 2, '小规模纳税人征收率3%', '小规模纳税人的标准征收率为3%',
    '[{"field": "taxpayer_type", "operator": "in", "value": ["small_scale", "individual"]}]', 0.03,
    '2026-01-01', null, 40, '中华人民共和国增值税法', '中华人民共和国增值税法', 3000, '{"taxpayerType": "small_scale"}'),
  ('vat.general.rate.13', 'vat_rate', 1, '一般纳税人税率13%', '货物销售、加工修理修配服务、有形动产租赁：13%',
    '[{"field": "taxpayer_type", "operator": "eq", "value": "general"}]', 0.13,
    '2019-04-01', '2025-12-31', 60, '关于深化增值税改革有关政策的公告', '财政部 税务总局 海关总署公告2019年第39号', 13000, '{"taxpayerType": "general"}'),
  ('vat.general.rate.13', 'vat_rate', 2, '一般纳税人税率13%', '货物销售、加工修理修配服务、有形动产租赁：13%',
    '[{"field": "taxpayer_type", "operator": "eq", "value": "general"}]', 0.13,
    '2026-01-01', null, 60, '中华人民共和国增值税法', '中华人民共和国增值税法', 13000, '{"taxpayerType": "general"}'),
  ('vat.general.rate.9', 'vat_rate', 1, '一般纳税人税率9%', '交通运输、邮政、基础电信、建筑、不动产租赁和销售：9%',
    '[{"field": "taxpayer_type", "operator": "eq", "value": "general"}]', 0.09,
    '2019-04-01', '2025-12-31', 55, '关于深化增值税改革有关政策的公告', '财政部 税务总局 海关总署公告2019年第39号', 9000, '{"taxpayerType": "general"}'),
  ('vat.general.rate.9', 'vat_rate', 2, '一般纳税人税率9%', '交通运输、邮政、基础电信、建筑、不动产租赁和销售：9%',
    '[{"field": "taxpayer_type", "operator": "eq", "value": "general"}]', 0.09,
    '2026-01-01', null, 55, '中华人民共和国增值税法', '中华人民共和国增值税法', 9000, '{"taxpayerType": "general"}'),
  ('vat.general.rate.6', 'vat_rate', 1, '一般纳税人税率6%', '现代服务、金融服务、生活服务、无形资产销售：6%',
    '[{"field": "taxpayer_type", "operator": "eq", "value": "general"}]', 0.06,
    '2016-05-01', '2025-12-31', 50, '关于全面推开营业税改征增值税试点的通知', '财税〔2016〕36号', 6000, '{"taxpayerType": "general"}'),
  ('vat.general.rate.6', 'vat_rate', 2, '一般纳税人税率6%', '现代服务、金融服务、生活服务、无形资产销售：6%',
    '[{"field": "taxpayer_type", "operator": "eq", "value": "general"}]', 0.06,
    '2026-01-01', null, 50, '中华人民共和国增值税法', '中华人民共和国增值税法', 6000, '{"taxpayerType": "general"}'),
  ('cit.cn-gd-sz-qh.rate.15', 'income_tax_rate', 1, '前海深港现代服务业合作区企业所得税15%', '设在合作区的符合条件的企业减按15%的税率征收企业所得税',
    '[{"field": "registered_in_zone", "operator": "eq", "value": true}, {"field": "catalog_industry_match", "operator": "eq", "value": true}, {"field": "main_business_revenue_ratio", "operator": "gte", "value": 60}, {"field": "substantive_operations", "operator": "eq", "value": true}]', 0.15,
    '2021-01-01', '2025-12-31', 70, '关于延续深圳前海深港现代服务业合作区企业所得税优惠政策的通知', '财税〔2021〕30号', 15000, '{"registered_in_zone": true, "catalog_industry_match": true, "main_business_revenue_ratio": 60, "substantive_operations": true}'),
  ('cit.cn-hi-ftp.rate.15', 'income_tax_rate', 1, '海南自由贸易港鼓励类产业企业所得税15%', '注册在海南自由贸易港并实质性运营的鼓励类产业企业，减按15%的税率征收企业所得税（政策文号与期限待核实，适用前请查阅原文）',
    '[]', 0.15,
    '2025-01-01', '2027-12-31', 70, '关于延续实施海南自由贸易港企业所得税优惠政策的通知', '财税〔2025〕3号，待核实', 15000, '{}');
--> statement-breakpoint
insert into tax_rules (id, rule_key, rule_type)
select gen_random_uuid(), rule_key, rule_type from first_rules group by rule_key, rule_type;
--> statement-breakpoint
insert into tax_rule_versions (
  id, rule_id, version_number, status, name, description, conditions, calculation, effective_from, effective_to, priority,
  authority_title, authority_reference, authority_url, fixtures, change_reason, fixtures_passed_at, published_at
)
select gen_random_uuid(), r.id, f.version, 'published', f.name, f.description, f.conditions,
  jsonb_build_object('type', 'percentage', 'rate', f.rate), f.effective_from, f.effective_to, f.priority,
  f.title, f.reference, 'https://fgk.chinatax.gov.cn/',
  jsonb_build_array(jsonb_build_object('name', '边界验证样例', 'base_amount', 100000, 'context', f.context, 'expected_amount', f.expected, 'tolerance', 0.005)),
  '系统初始规则', now(), now()
from first_rules f join tax_rules r on r.rule_key = f.rule_key;
