import type { Toast } from '../../workspace/toast';

export interface LateOffers {
  show(toast: Toast): unknown;
  /** Goes to an address of the program, after the Leave Question of what is on screen. */
  move(to: string): unknown;
}

export const lateOffers: {
  /** How the shell offers an answer that came after the person had gone on. Without a shell, nobody is told. */
  through: LateOffers | null;
  /** Counts the moves by a menu or an alert of the system, whose press the page does not hear. */
  movesFromOutside: number;
} = { through: null, movesFromOutside: 0 };
