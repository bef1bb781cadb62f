/** The writing end of a response of server-sent events. Writing after the client has left does nothing. */
export interface EventWriter {
  /** Sends `data` as JSON. With a null name, the event has no `event:` line. */
  send(event: string | null, data: unknown): void;
  /** Sends text as it is, such as a comment line or half an event. */
  write(text: string): void;
  /** Breaks the connection once what was sent has gone out. */
  cut(): void;
  /** Aborted when the client leaves. The work goes on unless it heeds this. */
  signal: AbortSignal;
}

export class EventStream {
  readonly work: (writer: EventWriter) => void | Promise<void>;

  constructor(work: EventStream['work']) {
    this.work = work;
  }
}

/** A response of server-sent events, which ends when `work` does. */
export const eventStream = (work: EventStream['work']) => new EventStream(work);
