import type { DashboardConfigurationOption, OptionValue } from './dashboard.model';

/** The configuration by the names of its options: `true` for a switch that is on, and the color of each date. */
export type ConfigurationLookup = Partial<Record<string, true | string>>;

const emptyOptions: Partial<Record<string, () => OptionValue[]>> = {
  filter: () => [{ labels: [] }],
  bool: () => [{}],
  date: () => [{}],
  'date-color': () => [{}],
};

/** Adds an empty first value to edit, except for options that are lists. */
export const normalised = (record: DashboardConfigurationOption): DashboardConfigurationOption => ({
  ...record,
  options: record.options?.length ? record.options : (emptyOptions[record.dashboardConfigurationType]?.() ?? []),
});

export function lookupOf(configuration: DashboardConfigurationOption[]): ConfigurationLookup {
  const lookup: ConfigurationLookup = {};
  for (const { dashboardConfigurationType: kind, propertyName, options } of configuration) {
    const { boolValue, colorValue } = options[0] ?? {};
    if (kind === 'bool' && Number(boolValue) === 1) lookup[propertyName] = true;
    if (kind === 'date-color' && colorValue) lookup[propertyName] = colorValue;
  }
  return lookup;
}
