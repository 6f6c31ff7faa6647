export { UnifiedAssistantRoute as default } from '@/shell/unfinishedRoutes'
