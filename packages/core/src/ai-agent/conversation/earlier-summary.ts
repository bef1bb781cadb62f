/** The site's summary of the messages that no longer fit into what the agent reads. */
export interface EarlierSummary {
  content: string;
  /** The time of the last message that it covers. */
  coveredUntil: string | null;
}
