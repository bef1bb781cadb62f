/*
 * Draws one button for each starter prompt and hands the full text of the pressed one to `onPick`,
 * even if the button shows it cut off.
 */
import { STARTER_PROMPTS_GROUP_LABEL } from '@velmora/core/ai-agent/starter-prompts';

export interface StarterPromptButtonsProps {
  prompts: readonly string[];
  onPick(words: string): void;
}

/**
 * An empty list still draws the labelled group, so a caller that wants nothing there has to check
 * the length first.
 */
export function StarterPromptButtons({ prompts, onPick }: StarterPromptButtonsProps) {
  return (
    <div role="group" aria-label={STARTER_PROMPTS_GROUP_LABEL} className="flex flex-col gap-2">
      {prompts.map((words, index) => (
        <button
          key={index}
          type="button"
          data-test="starter-prompt"
          onClick={() => onPick(words)}
          className="cursor-pointer truncate rounded-md border border-edge px-3 py-1.5 text-left transition-colors hover:border-primary"
        >
          {words}
        </button>
      ))}
    </div>
  );
}
