import type { DAXELMobile } from '../app/DAXELMobile';
import { type IntroductionContent, PageIntroduction } from '../navigation/PageIntroduction';

const content: IntroductionContent = {
  label: 'How to use the inbox',
  key: 'show_inbox_educational_overlay',
  asksOnEachScreen: true,
  screens: [
    {
      title: 'Navigating the Inbox List',
      swipes: {
        right:
          'SWIPE RIGHT over a notification to perform actions on a single notification: Quickview, Acknowledge, Forward, History and more…',
        left: 'SWIPE LEFT to Mute, Dismiss, Reject or Restore a notification',
      },
    },
    {
      title: 'Inbox page Actions',
      rows: [
        {
          icon: 'hand',
          text: 'TAP to open result/note, filter, sort, search, settings (header buttons)',
        },
        {
          icon: 'gear',
          caption: 'Settings',
          text: 'TAP "Settings" to change the visibility and sound of the notification options',
        },
        { icon: 'arrow-up', caption: 'Top', text: 'TAP "Top" to navigate to the top of the list' },
      ],
    },
    {
      title: 'Inbox page Actions',
      rows: [
        {
          icon: 'refresh',
          caption: 'Refresh',
          text: 'TAP "Refresh" to reload the list keeping the selected filters',
        },
        { icon: 'filter', caption: 'All', text: 'TAP "All" to filter the list by a predefined value' },
        { icon: 'search', caption: 'Search', text: 'TAP "Search" to filter the list by a specific criteria' },
        {
          icon: 'calendar',
          caption: 'Sort',
          text: 'TAP "Sort" to sort by: Date, Critical Results or Unread',
        },
      ],
    },
  ],
};

export class DMInboxEducationalOverlay extends PageIntroduction {
  constructor(parent: DAXELMobile, data: { show_overlay: boolean }) {
    super('DMInboxEducationalOverlay', content, parent, data);
  }
}
