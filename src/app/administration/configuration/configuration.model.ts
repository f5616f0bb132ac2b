export type ConfigOptionDataType =
  'boolean' | 'int' | 'html' | 'nav' | 'select' | 'time' | 'textarea' | 'text' | 'qbbutton' | 'qbDisconnect';

export interface ConfigOption {
  configKey: string;
  title: string;
  description: string;
  /** In the form of its data type; for "nav", whether the entry is active. */
  value: unknown;
  dataType: ConfigOptionDataType;
  min?: number;
  options?: { value: string | number; text: string }[];
  /** A text that is an e-mail address. */
  email?: boolean;
  /** A text that isn't shown as it is typed. */
  secret?: boolean;
  iconPath?: string | null;
  iconLabel?: string;
}

export interface ConfigGroup {
  title: string;
  config: ConfigOption[];
}

/** An entry of the guest app's navigation. */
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
  /** The id of its group. */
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

/** How the guest app looks. The three displays are JSON texts of switches; the home's also holds the `chatIcon`. */
export type WebConciergeConfig = Partial<
  Record<StyleText | 'homeDisplay' | 'checkInDisplay' | 'feedbackDisplay', string | null>
> & { webConciergeConfigId?: number };
