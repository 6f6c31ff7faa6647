export type NetworkReport = {
  /** The platform's own word; good for telling one kind of connection from another. */
  type: string
  /** Absent when the platform can't tell. */
  isConnected?: boolean
  isInternetReachable?: boolean
}

export type Network = {
  current(): Promise<NetworkReport>
  /** Hears of changes, and on phones of the state after each return. Subscribing brings no report. */
  subscribe(listener: (report: NetworkReport) => void): () => void
}
