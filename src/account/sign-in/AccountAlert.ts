export { systemAlert as AccountAlert } from '@/platform/system-alert'
