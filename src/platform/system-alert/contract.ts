export type AlertButton = {
  text: string
  style?: 'cancel' | 'destructive'
  onPress?: () => void
}

/**
 * The system's own dialog. It stays up over whatever screen follows. Without buttons the system
 * shows one to dismiss it.
 */
export type SystemAlert = (title: string, message: string, buttons?: AlertButton[]) => void
