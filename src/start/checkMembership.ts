import type { DAXELMobile } from '../app/DAXELMobile';
import type { TeamInfoRecord } from '../records/records';

/**
 * Whether the user may open the charts of a team. Some teams keep them to their members; others are told so.
 * The team may be as the server sent it, with its flags as texts.
 */
export function checkMembership(
  app: Pick<DAXELMobile, 'showNotification'>,
  team: TeamInfoRecord | undefined,
): boolean {
  if (Number(team?.team_prsnl_required) !== 1 || Number(team?.user_is_member) === 1) return true;
  app.showNotification(`You are not a member of the team: ${team?.service_name} - ${team?.team_name}`, {
    type: 'error',
  });
  return false;
}
