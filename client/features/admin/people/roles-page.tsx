/*
 * Page with two tabs, the role list and the administrators with their roles; it opens on the
 * first, and a tab's value ties its trigger to the content of the same value.
 */
import { PageContainer } from '#client/ui/page-container.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { AdminUserRolesPanel } from './role-holders-panel.tsx'
import { RoleListPanel } from './role-list-panel.tsx'

export default function AdminRolesPage() {
  return (
    <PageContainer>
      <Tabs defaultValue="roles">
        <TabsList aria-label="权限管理">
          <TabsTrigger value="roles">角色管理</TabsTrigger>
          <TabsTrigger value="users">管理员用户</TabsTrigger>
        </TabsList>
        <TabsContent value="roles">
          <RoleListPanel />
        </TabsContent>
        <TabsContent value="users">
          <AdminUserRolesPanel />
        </TabsContent>
      </Tabs>
    </PageContainer>
  )
}
