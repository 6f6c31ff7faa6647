export { clearUserData, signOutPreservingUserData } from '@/lib/replica/accountSync'
