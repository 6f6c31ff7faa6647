import { View } from 'react-native'
import { t } from '@/i18n/translator'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { accountPage } from './accountManagement.sample'
import { AccountManagement, type AccountManagementProps } from './AccountManagementPage'

const page = (state: () => Partial<AccountManagementProps>) => () => (
  <View className="h-[660px]">
    <AccountManagement {...accountPage} {...state()} />
  </View>
)

export const accountManagementStates: ComponentStates = {
  name: 'AccountManagement',
  ground: 'sheet',
  states: {
    'an account': page(() => ({})),
    'not backed up, refused': page(() => ({
      email: '',
      backupNotice: t('数据尚未同步到云端，请在账号设置中重新登录。'),
      backupNeedsSignIn: true,
      error: t('请先关联另一种登录方式。'),
    })),
    busy: page(() => ({ busy: true })),
    'new address': page(() => ({ editingEmail: true, emailInput: 'new@example.com' })),
    'its code': page(() => ({
      editingEmail: true,
      emailInput: 'new@example.com',
      verifyingEmail: true,
      code: '1234',
    })),
    'still there?': page(() => ({ reverifying: true, busy: true, code: '123456' })),
  },
}
