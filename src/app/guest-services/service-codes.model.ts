/** The choices that are the same for all customers, in the format for select fields. */
export const fixedChoices = {
  availableDaysOptions: ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday'].map(
    (text, day) => ({ value: day + 1, text }),
  ),
  hours: Array.from({ length: 24 }, (_, hour) => ({
    value: String(hour),
    text: `${hour % 12 || 12}:00 ${hour < 12 ? 'AM' : 'PM'}`,
  })),
  alertTimes: [0, 5, 10, 15, 30, 45, 60].map((value) => ({ value, text: value ? `After ${value} minutes` : 'None' })),
  overdueSettings: ['None', 'When the alert time has passed', 'When the requested time has passed'].map((text, id) => ({
    value: String(id),
    text,
  })),
  special: ['No', 'Yes'].map((text, flag) => ({ value: String(flag), text })),
  selectLimits: [0, 1, 2, 3, 4, 5, 10].map((limit) => ({ value: String(limit), text: String(limit || 'No limit') })),
  availabilities: [
    { value: '1', text: 'Available' },
    { value: '0', text: 'Not Available' },
  ],
};

/** The names of the icons that every file store contains. */
export const predefinedIcons = [
  'Bell',
  'Bed',
  'Cleaning',
  'Laundry',
  'Meal',
  'Coffee',
  'Taxi',
  'Bike',
  'Spa',
  'Repair',
].map((title) => ({ title, fileName: `service-${title.toLowerCase()}.png` }));
