import type { Metadata } from '@velmora/core/conversation/metadata';
import type { Site } from '../../../kit/site';
import type { ModelAsk, ModelRun } from '../agent-directory/models';
import type { Questions } from './questions';
import type { Work } from './work';

/** The data with which a job is started. */
export interface JobRequest extends ModelAsk {
  conversationId: string;
  time_zone?: string | null;
  /** Whether somebody can answer an approval card in Chat Mode. In a task somebody always can. */
  mayAsk?: boolean;
  /** Added to the metadata of every message of the job. */
  metadata?: Metadata;
}

/** What all the work of one job shares. */
export interface Run {
  site: Site;
  request: JobRequest;
  personId: string;
  title: string;
  isTask: boolean;
  modelRun: ModelRun;
  /** Aborted when the job is stopped. */
  signal: AbortSignal;
  stop(): void;
  questions: Questions;
  /** The ids of the streamed replies, by which a client stops the job. */
  streamIds: Set<string>;
  markBusy(): () => void;
  /** Must be awaited before each Subtask. Only the first one of a conversation has to wait. */
  prepare(work: Work): Promise<void>;
  /** Returns the text that comes before the first words of the job. Later calls return an empty text. */
  takeOpening(): string;
}
