export type ConfigOptionDataType =
  'boolean' | 'int' | 'html' | 'nav' | 'select' | 'time' | 'textarea' | 'text' | 'qbbutton' | 'qbDisconnect';

export interface ConfigOption {
  configKey: string;
  title: string;
  description: string;
  /** The value's type depends on `dataType`. For "nav", it tells whether the entry is active. */
  value: unknown;
  dataType: ConfigOptionDataType;
  min?: number;
  options?: { value: string | number; text: string }[];
  /** True if the text must be an e-mail address. */
  email?: boolean;
  /** True if the input must be hidden, like a password. */
  secret?: boolean;
  iconPath?: string | null;
  iconLabel?: string;
}

export interface ConfigGroup {
  title: string;
  config: ConfigOption[];
}

/** An entry in the guest app's navigation. */
export interface NavMenuItem {
  key: string;
  navGroupId?: number | null;
  order: number;
  iconLabel: string;
}

export interface NavGroup {
  navGroupId: number | null;
  navGroupTitle: string;
}

export interface NavSortEntry {
  key: string;
  /** The id of the entry's group. */
  groupd: number | null;
}

export interface NewsOption {
  label: string;
  newsSourceMasterID?: number;
  newsSourceId: number;
  active?: number | string | boolean | null;
}

export const styleColors = {
  bodyBackground: 'Body Background',
  sectionBackground: 'Section Background',
  sectionColor: 'Section Text',
  headingBackground: 'Heading Background',
  headingColor: 'Heading Text',
  titleColor: 'Title Text',
  navBackground: 'Navigation Background',
  navColor: 'Navigation Text',
  buttonColor: 'Buttons',
  foodBackground: 'Food Background',
  foodColor: 'Food Text',
};

export type StyleColor = keyof typeof styleColors;

type StyleText = StyleColor | `${'body' | 'heading' | 'title' | 'nav'}Font` | 'background' | 'customHomeHeading';

/**
 * The look of the guest app. The three `…Display` fields contain on/off settings as JSON text; `homeDisplay` also contains
 * `chatIcon`.
 */
export type WebConciergeConfig = Partial<
  Record<StyleText | 'homeDisplay' | 'checkInDisplay' | 'feedbackDisplay', string | null>
> & { webConciergeConfigId?: number };
