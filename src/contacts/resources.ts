import type { OfUser } from '../app/session/sessionResources';

/** A text page as its sender has written it. */
export interface TextPageMessage {
  callback_num: string;
  message: string;
  sender_id: number;
  /** The patient of whom it speaks; 0 without one. */
  patient_id: number;
  encntr_id: number;
  /** The provider who is paged; 0: the team's device is. */
  recipient_id: number;
  team_r_device_flex_id: number;
  /** 1 when the sender needs no callback. */
  callback_required_ind: 0 | 1;
  /** 1: other users don't get to see it. */
  private_ind: 0 | 1;
  /** The team whose device it is. */
  team_id?: number;
}

/** Somebody who sends pages, or a person or device that gets them. */
export interface TextPageProviderDetails {
  full_name: string;
  login: string;
  /** The number or account at the carrier. */
  carrier_account: string;
  /** Which carrier; for one that takes e-mail, what follows the account: "@page.example". */
  carrier_address: string;
}

/** A company, or an app, that brings pages to their devices. */
export interface TextPageCarrier {
  name: string;
  /** Names the carrier in the records of devices, in any case of letters. */
  address: string;
  /** "WCTP", "API", "SNPP", "EMAIL" or empty, or "DAXEL" for the app's own messages. */
  send_type: string;
  /** Its relay; may be empty. */
  server_address: string;
  /** How many digits its numbers have; 0: any number of them. */
  store_length: number;
  sender_id: string;
  security_code: string;
}

interface TextPageLogEntry {
  sender_id: number;
  recipient_id: number;
  patient_id: number;
  delivery_address: string;
  message: string;
  callback_num: string;
  /** A tracking number, or what went wrong. */
  status: string;
  private_ind: 0 | 1;
}

declare module '../app/session/sessionResources' {
  interface SiteConfig {
    carriers?: TextPageCarrier[];
  }

  interface UserPrefs {
    call_back_num?: string;
    // The user's own device.
    pager?: string;
    /** The address of its carrier. */
    carrier?: string;
    pager_verified?: 'YES' | 'NO' | '';
    paging_enabled?: 'YES' | 'NO' | '';
    /** The code last sent to it. */
    pager_verify_code?: number | string;
    /** 1: the user takes pages unless they have said no. */
    const_prsnl_text_pager_active?: Flag;
  }
}

type Done = Record<string, never>;

declare module '../app/requests/Resources' {
  interface Resources {
    /** Line breaks come as a backslash, r, a backslash and n. */
    '/contacts/team_service/get': {
      request: OfUser & { team_id: number };
      reply: { public_contact: string };
    };
    '/text_pages/provider/details/get': {
      request: OfUser & ({ provider_id: number } | { team_id: number; team_r_device_flex_id: number });
      reply: TextPageProviderDetails;
    };
    /** Sends a page as e-mail. */
    '/pt_list/text_page/send': { request: OfUser & TextPageMessage; reply: { status: string } };
    '/text_pages/log/add': { request: OfUser & TextPageLogEntry; reply: Done };
    /** Compares a typed code with the one saved last. */
    '/user/pager/verify': { request: OfUser & { pager_verify_code: string }; reply: { verified_ind: 0 | 1 } };
    /** The text that brings a code to a device. */
    '/text_page/verify/get': {
      request: OfUser & {
        pager_number: string;
        carrier: string;
        pager_name: string;
        verify_code: number | string;
      };
      reply: { verify_message: string };
    };
  }
}
