import { phoneStorage } from '../app/device/phoneStorage';

const automaticKey = 'k7r_dm_bypass_team_config_open_quickview_inbox';
const unaskedKey = 'k7r_dm_bypass_team_open_quickview_confirm_popup_dont_show_again';

/** Whether this device opens charts without a team where there are several to choose from. */
interface TeamBypass {
  /** It doesn't ask for the team. */
  isAutomatic: boolean;
  /** It doesn't warn of what such a chart lacks. */
  isUnasked: boolean;
}

export function readTeamBypass(): TeamBypass {
  return {
    isAutomatic: phoneStorage.getItem(automaticKey) === 'true',
    isUnasked: phoneStorage.getItem(unaskedKey) === 'true',
  };
}

export function storeTeamBypass({ isAutomatic, isUnasked }: TeamBypass): void {
  phoneStorage.setItem(automaticKey, String(isAutomatic));
  phoneStorage.setItem(unaskedKey, String(isUnasked));
}
