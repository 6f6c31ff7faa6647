export { ConnectedApp as default } from '@/shell/root/ConnectedApp'
