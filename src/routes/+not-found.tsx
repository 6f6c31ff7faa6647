import { Redirect } from 'expo-router'

/** An address that leads nowhere, such as an old link, opens the application all the same. */
export default function NotFound() {
  return <Redirect href="/" />
}
