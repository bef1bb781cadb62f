/*
 * Checks in which order one app replaces another, with no browser elements. The motion is a fake
 * that records who leaves and enters, and a leave lasts until the test calls `endLeave`, so a test
 * can change the address in the middle of it.
 */
import { expect, test } from 'vitest';
import { createAppSwitch } from './app-switch';

function setUp() {
  const played: string[] = [];
  let endLeave = () => {};
  const appSwitch = createAppSwitch('board', {
    leave(element, done) {
      played.push(`${element.id} leaves`);
      endLeave = done;
    },
    enter: (element) => void played.push(`${element.id} enters`),
  });
  const shown = () => {
    const { shownApp, switches } = appSwitch.state.getState();
    return `${shownApp}:${switches}`;
  };
  // The switch reads only `isConnected` and the fake motion only `id`, so a plain object is
  // enough.
  const boxOf = (id: string, isConnected = true) => ({ id, isConnected }) as HTMLElement;
  // The arrow looks up `endLeave` when it is called. The variable itself would still be the empty
  // function from before the first leave.
  return { ...appSwitch, played, shown, boxOf, endLeave: () => endLeave() };
}

test('after the leave animation of the shown app, the app of the current address appears', () => {
  const { follow, appShown, state, played, shown, boxOf, endLeave } = setUp();
  appShown(boxOf('board'));
  follow('calendar');
  expect(state.getState().switchPending).toBe(true);
  expect(shown()).toBe('board:0');

  // During a leave, `follow` only remembers the newest app. That is `board` again, yet the count
  // goes from 0 to 1, so the app is drawn anew.
  follow('dataset');
  follow('board');
  expect(shown()).toBe('board:0');
  endLeave();
  expect(shown()).toBe('board:1');
  expect(state.getState().switchPending).toBe(false);

  appShown(boxOf('board again'));
  expect(played).toEqual(['board leaves', 'board again enters']);
});

test('an app that is not on the screen is replaced at once', () => {
  const { follow, appShown, played, shown, boxOf } = setUp();
  follow('calendar');
  expect(shown()).toBe('calendar:1');

  // The enter still plays, because one switch has happened. The box is not connected, so the next
  // `follow` skips the leave.
  appShown(boxOf('calendar', false));
  follow(null);
  expect(shown()).toBe('null:2');
  expect(played).toEqual(['calendar enters']);
});
