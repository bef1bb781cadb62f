import {
  MARKER_WORDS,
  markerSwitchName,
  type SettingMarker,
} from '@velmora/core/table-view/field-layout/layout-words';
import { SettingSwitch } from '../../setting-switch';

export interface MarkerSwitchProps {
  marker: SettingMarker;
  /** The words of the setting in which it stands. */
  setting: string;
  on: boolean;
  dataTest: string;
  onChange: (on: boolean) => void;
}

/** Fills in who or when, in place of a value. */
export const MarkerSwitch = ({ marker, setting, ...rest }: MarkerSwitchProps) => (
  <SettingSwitch {...rest} words={MARKER_WORDS[marker]} name={markerSwitchName(marker, setting)} />
);
