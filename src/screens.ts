// The classes of every area that opens after the sign-in. Those of the first page stand in app.ts.
import './app';
import { DMNotifyWrapper } from './alerts/DMNotifyWrapper';
import { DMSubscriptionPopup } from './alerts/DMSubscriptionPopup';
import { DMContactProvider } from './contacts/DMContactProvider';
import { DMPersonalContactInformationSection } from './contacts/DMPersonalContactInformationSection';
import { DMCreateConversation } from './conversations/DMCreateConversation';
import { DMInboxListItemConversation } from './conversations/DMInboxListItemConversation';
import { DMInboxSelectRegarding } from './conversations/DMInboxSelectRegarding';
import { DMViewConversation } from './conversations/DMViewConversation';
import { DMHandoffBanner } from './handoff/DMHandoffBanner';
import { DMHandoffNew } from './handoff/DMHandoffNew';
import { DMOpenHandoffUtility } from './handoff/DMOpenHandoffUtility';
import { DMVoiceButton } from './handoff/DMVoiceButton';
import { DMInboxCriticalResultsBanner } from './inbox/DMInboxCriticalResultsBanner';
import { DMInboxPage } from './inbox/DMInboxPage';
import { DMClinicalNotePopup } from './messagecenter/DMClinicalNotePopup';
import { DMClinicalNoteViewer } from './messagecenter/DMClinicalNoteViewer';
import { DMInboxMesageCenterEventResult } from './messagecenter/DMInboxMesageCenterEventResult';
import { DMInboxOrderConfirmPopup } from './messagecenter/DMInboxOrderConfirmPopup';
import { DMInboxOrderViewer } from './messagecenter/DMInboxOrderViewer';
import { DMMessageCenterReplyDialog } from './messagecenter/DMMessageCenterReplyDialog';
import { DMMessageCenterViewer } from './messagecenter/DMMessageCenterViewer';
import { DMNavFooter } from './navigation/DMNavFooter';
import { DMNavPanel } from './navigation/DMNavPanel';
import { DMPatientList } from './patientlist/DMPatientList';
import { DMPatientListAcuityDialog } from './patientlist/DMPatientListAcuityDialog';
import { DMPatientListDischargePlanDialog } from './patientlist/DMPatientListDischargePlanDialog';
import { DMPatientListPage } from './patientlist/DMPatientListPage';
import { DMPatientListTaskListDialog } from './patientlist/DMPatientListTaskListDialog';
import { DMProviderHandoff } from './patientlist/DMProviderHandoff';
import { DMAddPatient } from './patients/DMAddPatient';
import { DMAddTask } from './patients/DMAddTask';
import { DMPatientSelect } from './patients/DMPatientSelect';
import { DMProviderSearch } from './providers/DMProviderSearch';
import { DMInboxSelectRecipient } from './recipients/DMInboxSelectRecipient';
import { DMSelectProviderUtility } from './recipients/DMSelectProviderUtility';
import { DMInboxListItemNotify } from './reminders/DMInboxListItemNotify';
import { DMRichContentServicesDialog } from './reminders/DMRichContentServicesDialog';
import { registerScreens } from './start';
import { DMAddPatientToTeamDialog } from './teams/DMAddPatientToTeamDialog';
import { DMBypassTeamSelectionConfirmPopup } from './teams/DMBypassTeamSelectionConfirmPopup';
import { DMSelectTeamDialog } from './teams/DMSelectTeamDialog';
import { DMSelectTeamDropdown } from './teams/DMSelectTeamDropdown';
import { DMTeamSecurityWarn } from './teams/DMTeamSecurityWarn';

const classes = {
  DMAddPatient,
  DMAddPatientToTeamDialog,
  DMAddTask,
  DMClinicalNotePopup,
  DMClinicalNoteViewer,
  DMContactProvider,
  DMBypassTeamSelectionConfirmPopup,
  DMCreateConversation,
  DMHandoffBanner,
  DMHandoffNew,
  DMInboxCriticalResultsBanner,
  DMInboxListItemConversation,
  DMInboxOrderConfirmPopup,
  DMInboxOrderViewer,
  DMInboxListItemNotify,
  DMInboxMesageCenterEventResult,
  DMInboxPage,
  DMInboxSelectRecipient,
  DMInboxSelectRegarding,
  DMMessageCenterReplyDialog,
  DMMessageCenterViewer,
  DMNavFooter,
  DMNavPanel,
  DMOpenHandoffUtility,
  DMNotifyWrapper,
  DMPatientList,
  DMPatientListAcuityDialog,
  DMPatientListDischargePlanDialog,
  DMPatientListPage,
  DMPatientListTaskListDialog,
  DMPatientSelect,
  DMPersonalContactInformationSection,
  DMProviderHandoff,
  DMProviderSearch,
  DMSelectProviderUtility,
  DMRichContentServicesDialog,
  DMSelectTeamDialog,
  DMSelectTeamDropdown,
  DMSubscriptionPopup,
  DMTeamSecurityWarn,
  DMViewConversation,
  DMVoiceButton,
};
export type LaterClasses = typeof classes;
registerScreens(classes);
