/*
 * Stores sample record views for two customers. Each view is described by names and statuses, and
 * these are resolved to ids of labels, label groups and users when it is added. Those records must
 * therefore be stored before. The position in a list becomes the order of the view.
 */
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { users } from '../../platform/accounts.ts';
import type { Server } from '../../platform/server.ts';
import { labelGroups, labels } from '../labels/labels.service.ts';
import { recordViews } from './record-view.service.ts';

const { lead, reserved, checkedIn, checkedOut, cancelled, waitlist } = StayStatus;

/**
 * Describes a view without ids, so the same description doesn't depend on what ids the sample
 * users and labels get.
 */
interface SampleView {
  name: string;
  available: number[];
  /**
   * The statuses stored as default ones; in the samples below they are part of the available ones.
   */
  listed: number[];
  initial: number;
  /** The users of the view. By default, all who work with stays. */
  onlyFor?: string[];
  inactive?: boolean;
  /** For users who belong to a company and see only its stays. */
  company?: boolean;
  /** The names of labels and label groups that the view doesn't show. */
  without?: string[];
}

/**
 * The last view is the only one here for users who belong to a company; the others go to staff
 * without one.
 */
const harbour: SampleView[] = [
  { name: 'Arrivals', available: [reserved, checkedIn, cancelled], listed: [reserved], initial: reserved },
  { name: 'In House', available: [checkedIn, checkedOut], listed: [checkedIn], initial: checkedIn },
  {
    name: 'All Guests',
    available: [reserved, checkedIn, checkedOut, cancelled],
    listed: [reserved, checkedIn],
    initial: reserved,
  },
  {
    name: 'Leads',
    available: [lead, waitlist, reserved, cancelled],
    listed: [lead, waitlist],
    initial: lead,
    onlyFor: ['admin@demo.test', 'manager@demo.test', 'frontdesk@demo.test'],
    // Guests who haven't booked yet have no key and no lease.
    without: ['Marks', 'Parking Space', 'Key Handover Photo', 'Signed Lease'],
  },
  {
    name: 'Conference Guests',
    available: [reserved, checkedIn],
    listed: [reserved],
    initial: reserved,
    inactive: true,
  },
  {
    name: 'Our People',
    available: [reserved, checkedIn, checkedOut],
    listed: [reserved, checkedIn],
    initial: reserved,
    company: true,
  },
];

/**
 * Has no view for company users. Any such user of this customer would get none and stay limited to
 * their company.
 */
const alpine: SampleView[] = [
  {
    name: 'Residents',
    available: [reserved, checkedIn, checkedOut],
    listed: [reserved, checkedIn],
    initial: reserved,
  },
  { name: 'Applications', available: [lead, waitlist, reserved, cancelled], listed: [lead, waitlist], initial: lead },
];

export function addSampleViews({ store }: Server): void {
  // The user only serves to find the customer; the views aren't given to them in particular.
  const add = (colleague: string, views: SampleView[]) => {
    const { customerId } = users(store).by('username', colleague)[0]!;
    // Only users with the right to the record manager can be given a view.
    const staff = users(store)
      .by('customerId', customerId)
      .filter(({ security }) => security['recordManager']);
    // Names in `without` are compared with both groups and labels, and a name that matches neither
    // is ignored. A user gets the view if belonging to a company agrees with `company` and
    // `onlyFor` is missing or names them. So "Leads" goes to at most three users.
    views.forEach(({ name, available, listed, initial, onlyFor, inactive, company = false, without = [] }, order) =>
      recordViews(store).insert({
        customerId,
        order,
        recordViewName: name,
        statusFlag: available,
        defaultstatusFlag: listed,
        initialstatusFlag: initial,
        tagGroupId: labelGroups(store)
          .by('customerId', customerId)
          .filter(({ tagGroupName }) => without.includes(tagGroupName))
          .map(({ id }) => id),
        tagId: labels(store)
          .by('customerId', customerId)
          .filter(({ tagName }) => without.includes(tagName))
          .map(({ id }) => id),
        userIds: staff
          .filter(
            ({ username, companyId }) => (companyId !== null) === company && (!onlyFor || onlyFor.includes(username)),
          )
          .map(({ id }) => id),
        onlycompanyrecords: company,
        status: !inactive,
      }),
    );
  };
  add('admin@demo.test', harbour);
  add('admin@other.test', alpine);
}
