import {
  MARKER_WORDS,
  markerSwitchName,
  type SettingMarker,
} from '@velmora/core/table-view/field-layout/layout-words';
import { SettingSwitch } from '../../setting-switch';

export interface MarkerSwitchProps {
  marker: SettingMarker;
  /** The label of the surrounding setting. */
  setting: string;
  on: boolean;
  dataTest: string;
  onChange: (on: boolean) => void;
}

/** A switch that uses the current person or time in place of a fixed value. */
export const MarkerSwitch = ({ marker, setting, ...rest }: MarkerSwitchProps) => (
  <SettingSwitch {...rest} words={MARKER_WORDS[marker]} name={markerSwitchName(marker, setting)} />
);
