export { UnifiedAssistantRoute as default } from '@/shell/UnifiedAssistantRoute'
