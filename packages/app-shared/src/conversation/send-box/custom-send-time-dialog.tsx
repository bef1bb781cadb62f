/*
 * Lets the person choose a date and a time, and passes the result to `onPick` as an instant
 * together with its time zone. The start values and the zone are fixed when the dialog mounts. The
 * instant, its problem and its warning are derived again in each render from the two fields and
 * from `now`. Pressing the button checks the time once more against a fresh clock before anything
 * is saved.
 */
import { CalendarDate, Time } from '@internationalized/date';
import {
  customSendTime,
  nowInstant,
  rescheduleStart,
  sendTimeProblem,
  sendTimeProblemWords,
  tomorrowAtNine,
  wallClockOf,
} from '@velmora/core/conversation/scheduled/send-time';
import { logError } from '@velmora/core/http/log-error';
import { useCurrentTimeZone } from '@velmora/hooks/platform/platform-context';
import { useIsMounted } from '@velmora/hooks/shared/use-is-mounted';
import { Button } from '@velmora/ui/button/button';
import { DateSegmentField } from '@velmora/ui/datetime/date-segment-field';
import { LabelledRow } from '@velmora/ui/datetime/labelled-row';
import { TimeSegmentField } from '@velmora/ui/datetime/time-segment-field';
import { StatusText } from '@velmora/ui/form/status-text';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useState } from 'react';

export interface CustomSendTimeDialogProps {
  title: string;
  /** The current send time, if it is being changed. */
  initial?: string | null;
  /** Returns whether the message was saved. Only then does the dialog close. */
  onPick(sendAt: string, zone: string): Promise<boolean>;
  onClose(): void;
  warningFor?: (sendAt: string) => string | null;
}

/** Asks for a date and a time by this computer's clock. */
export function CustomSendTimeDialog({
  title,
  initial,
  onPick,
  onClose,
  warningFor,
}: CustomSendTimeDialogProps) {
  const timeZone = useCurrentTimeZone();
  // The clock is read at mount, at each change of a field and at the press, not continuously. A
  // problem that arises by waiting therefore appears at the next of these moments.
  const [now, setNow] = useState(nowInstant);
  // Computed once, so later changes of `initial` or of the computer's zone do not move the fields.
  // The same zone serves for reading the fields and for `onPick`.
  const [start] = useState(() => startOf(initial, now, timeZone.zone()));
  const [date, setDate] = useState<CalendarDate | null>(start.date);
  const [time, setTime] = useState<Time | null>(start.time);
  const [picking, setPicking] = useState(false);
  const isMounted = useIsMounted();

  // Null as soon as one field is cleared. The problem and the warning are then empty too, and the
  // button is disabled.
  const sendAt = date && time && customSendTime(date, time, start.zone);
  const problem = sendAt && sendTimeProblem(sendAt, now);
  const warning = sendAt && warningFor?.(sendAt);

  // Makes the handlers for either field. Clearing is a change to null, so it also renews `now`.
  function fieldOf<Value>(set: (value: Value | null) => void) {
    const onChange = (value: Value | null) => {
      set(value);
      setNow(nowInstant());
    };
    return { onChange, onClear: () => onChange(null) };
  }

  async function pick(): Promise<void> {
    // The chosen time may have passed while the dialog was open.
    const pressedAt = nowInstant();
    // Makes the next render show the problem. The check below needs `pressedAt`, because `now`
    // still holds the older value in this call.
    setNow(pressedAt);
    if (!sendAt || sendTimeProblem(sendAt, pressedAt)) return;
    setPicking(true);
    // A rejection is logged and counts as not saved, so the dialog stays open with the chosen
    // time.
    const isAccepted = await onPick(sendAt, start.zone).catch((error: unknown) => {
      logError('The chosen send time could not be used:', error);
      return false;
    });
    // If this dialog is already closed, `onClose` would close what the person has opened since.
    if (isAccepted && isMounted()) onClose();
    // Enables the button again after a refusal, so that the person can try once more.
    setPicking(false);
  }

  return (
    <ModalShell
      title={title}
      widthClass="max-w-sm"
      // A time that was picked with a few clicks is no work that could be lost.
      handlesTypedText
      onClose={onClose}
      saving={picking}
      footer={
        <>
          <Button variant="quiet" onClick={() => onClose()}>
            取消
          </Button>
          <Button disabled={picking || !sendAt || Boolean(problem)} onClick={() => void pick()}>
            排程
          </Button>
        </>
      }
    >
      <div className="flex flex-col gap-3">
        <LabelledRow label="日期">
          <DateSegmentField value={date} placeholder={start.date} {...fieldOf(setDate)} />
        </LabelledRow>
        <LabelledRow label="時間">
          <TimeSegmentField value={time} placeholder={start.time} {...fieldOf(setTime)} />
        </LabelledRow>
        {problem && (
          <StatusText role="alert" tone="error" size="xs">
            {sendTimeProblemWords(problem)}
          </StatusText>
        )}
        {warning && (
          <StatusText role="status" tone="warning" size="xs">
            {warning}
          </StatusText>
        )}
      </div>
    </ModalShell>
  );
}

/**
 * Finds the values with which the fields start. Without a usable start from `initial`, it is
 * tomorrow at nine in the given zone.
 */
function startOf(initial: string | null | undefined, now: string, zone: string) {
  const { year, month, day, hour, minute } = wallClockOf(
    rescheduleStart(initial, now) ?? tomorrowAtNine(now, zone),
    zone,
  );
  // Seconds are dropped. In Asia/Tokyo, 2026-07-16T00:30:45Z becomes 16 July and 09:30.
  return { zone, date: new CalendarDate(year, month, day), time: new Time(hour, minute) };
}
