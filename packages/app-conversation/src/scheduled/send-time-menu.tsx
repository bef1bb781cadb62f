import { CustomSendTimeDialog } from '@velmora/app-shared/conversation/send-box/custom-send-time-dialog';
import {
  NEXT_MONDAY_AT_NINE_WORDS,
  nextMondayAtNine,
  nowInstant,
  sendDateWords,
  TOMORROW_AT_NINE_WORDS,
  tomorrowAtNine,
} from '@velmora/core/conversation/scheduled/send-time';
import { useCurrentTimeZone } from '@velmora/hooks/platform/platform-context';
import { PopoverPanel } from '@velmora/ui/menu/popover-panel';
import { useState, type ReactElement } from 'react';

const ROW_CLASS =
  'block w-full cursor-pointer rounded-md px-2 py-1.5 text-left -outline-offset-2 hover:bg-surface-hover';

export interface SendTimeMenuProps {
  title: string;
  trigger: ReactElement<{ id?: string }>;
  disabled?: boolean;
  /** The current send time, if it is being changed. */
  initial?: string;
  /** `zone` is the time zone in which the time was chosen. Returns whether the choice was accepted. */
  onPick: (sendAt: string, zone: string) => Promise<boolean>;
  warningFor: (sendAt: string) => string | null;
}

interface Choice {
  label: string;
  sendAt: string;
  zone: string;
}

/** Chooses a send time by this computer's clock. The caller decides what to do with it. */
export function SendTimeMenu({
  title,
  trigger,
  disabled = false,
  initial,
  onPick,
  warningFor,
}: SendTimeMenuProps) {
  const timeZone = useCurrentTimeZone();
  const [shown, setShown] = useState<'nothing' | 'menu' | 'custom'>('nothing');
  // The choices are calculated when the menu opens, so that the date that the person has read is used even after
  // midnight.
  const [choices, setChoices] = useState<Choice[]>([]);
  if (disabled && shown === 'menu') setShown('nothing');

  function onOpenChange(open: boolean): void {
    if (open) setChoices(choicesAt(nowInstant(), timeZone.zone()));
    setShown(open ? 'menu' : 'nothing');
  }

  return (
    <>
      <PopoverPanel
        open={shown === 'menu'}
        onOpenChange={onOpenChange}
        trigger={trigger}
        side="top"
        align="end"
        sideOffset={6}
        className="w-56 p-1"
      >
        <p className="px-2 py-1 text-xs text-muted">{title}</p>
        {choices.map(({ label, sendAt, zone }) => (
          <button
            key={label}
            type="button"
            className={ROW_CLASS}
            onClick={() => {
              setShown('nothing');
              void onPick(sendAt, zone);
            }}
          >
            {label}
            <span className="block text-xs text-muted">{sendDateWords(sendAt, zone)}</span>
            <span className="block text-xs text-warning-ink">{warningFor(sendAt)}</span>
          </button>
        ))}
        <hr className="-mx-1 my-1 border-line" />
        <button type="button" className={ROW_CLASS} onClick={() => setShown('custom')}>
          自訂時間…
        </button>
      </PopoverPanel>
      {shown === 'custom' && (
        <CustomSendTimeDialog
          title={title}
          initial={initial}
          warningFor={warningFor}
          onPick={onPick}
          onClose={() => setShown('nothing')}
        />
      )}
    </>
  );
}

function choicesAt(now: string, zone: string): Choice[] {
  return [
    { label: TOMORROW_AT_NINE_WORDS, sendAt: tomorrowAtNine(now, zone), zone },
    { label: NEXT_MONDAY_AT_NINE_WORDS, sendAt: nextMondayAtNine(now, zone), zone },
  ];
}
