-- The roles that every installation has. The first one stands for the flag of super-administrators, who hold every code.
insert into console_roles (id, name, display_name, description, permissions, is_system) values
  ('00000000-0000-4000-8000-000000000001', 'super_admin', '超级管理员', '拥有全部权限，不受角色限制', '{}', true),
  ('00000000-0000-4000-8000-000000000002', 'operations_admin', '运营管理员', '负责日常运营：查看租户、用户与公告', '{tenants:read,users:read}', true),
  ('00000000-0000-4000-8000-000000000003', 'customer_support', '客服支持', '只读角色：解答用户问题，不能修改数据', '{tenants:read,users:read}', true)
on conflict (name) do update set
  display_name = excluded.display_name, description = excluded.description, permissions = excluded.permissions;
