import type { Job } from './order';

/** Takes the answer to a question that no job waits for, such as one that a seed or a test wrote. */
export const lostQuestionJob: Job = {
  title: '回答問題',
  skipsOpening: true,
  run: (work) => work.say('收到你的決定了。'),
};
