import type { DAXELMobile } from '../app/DAXELMobile';
import { ComponentBase, type ComponentDefaults } from '../framework';

interface VoiceButtonData {
  /** The page whose patients a command can name. */
  selected_page?: 'PT_LIST' | 'INBOX' | 'HANDOFF';
}

const defaults: ComponentDefaults<DMVoiceButton> = {
  tagName: 'voice-button',
  templates: {
    k7r_tpl_dm_voice_button: '<button type="button"><ui-icon name="microphone"></ui-icon>Voice</button>',
  },
};

/** The place of the button that takes voice commands. */
export class DMVoiceButton extends ComponentBase<VoiceButtonData> {
  constructor(parent: DAXELMobile, data?: VoiceButtonData) {
    super('DMVoiceButton', defaults, parent, data);
    this.init();
  }

  protected override _render(): HTMLElement {
    const button = this.renderTemplate('k7r_tpl_dm_voice_button');
    button.addEventListener('click', () => this.parent.showNotification('Voice commands are still to come.'));
    return button;
  }
}
