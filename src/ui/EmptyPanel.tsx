import { Text } from './Text'

/** Says why a list has nothing to show. */
export const EmptyPanel = ({ message }: { message: string }) => (
  <Text typography="detail" className="px-page py-12 text-center text-ink-tertiary">
    {message}
  </Text>
)
