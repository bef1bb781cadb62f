import { done, refused } from '../../signed-requests/request-answers';
import { folderKind, kindWithoutFiles } from '../runner/folder-kind';
import type { BackgroundCommands } from './background-commands';

export const startBackground = (commands: BackgroundCommands) =>
  folderKind('start_background', async (input, place, signal) =>
    answerOf(await commands.start(place, input, signal)),
  );

export const readBackground = (commands: BackgroundCommands) =>
  kindWithoutFiles('read_background', async (input) =>
    answerOf(commands.read(input.command_id, input.conversation_id, input.most_output_characters)),
  );

export const stopBackground = (commands: BackgroundCommands) =>
  kindWithoutFiles('stop_background', async (input) => {
    if ('command_id' in input)
      return answerOf(commands.stop(input.command_id, input.conversation_id, 'agent'));
    const count = commands.stopAllOf(input.conversation_id, 'stop_work');
    return done({ stopped: count > 0, count });
  });

const answerOf = (outcome: { ok: true; value: Record<string, unknown> } | { ok: false; reason: string }) =>
  outcome.ok ? done(outcome.value) : refused(outcome.reason);
