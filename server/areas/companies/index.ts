/*
 * Answers the console's requests to list, open, add and edit companies, and shapes stored
 * companies into the records that it shows. Each handler works on the asker's own customer. Adding
 * inserts the form directly, while editing goes through `changeCompany`, run inside `changePrices`
 * together with the coming stays of the company's contacts. Both ways pass the labels through
 * `acceptedLabels` and write the difference to the history.
 */
import type { CompanyRecord } from '../../../src/app/companies/company.model.ts';
import type { Area } from '../../platform/area.ts';
import { field } from '../../platform/fields.ts';
import { compareNames } from '../../platform/lists.ts';
import type { Asker } from '../../platform/owned.ts';
import { writeChanges } from '../history/history.service.ts';
import { changePrices } from '../invoices/changed-stays/changed-rates.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { acceptedLabels } from '../records/label-values.service.ts';
import { contacts, contactTypes, linkableContacts, staysToCome } from '../records/records.service.ts';
import {
  companies,
  type Company,
  companyTypeName,
  companyTypes,
  ownCompanies,
  paymentTermName,
  paymentTerms,
} from './companies.service.ts';
import { companyForm } from './company-form.ts';
import { changeCompany } from './saving.service.ts';
import { addSampleCompanies } from './sample.ts';

/**
 * The request carries `companyId`, but handlers read the company's record itself from
 * `call.sent.company`.
 */
const company = field.record(ownCompanies).sentAs('companyId');

/** The rights for adding a company. Every form with a company field can add a new one. */
const formsWithCompany = [
  'manage',
  'admin',
  'recordManager',
  'contactManager',
  'taskManager',
  'dashboard',
  'invoices',
] as const;

export const companiesArea: Area = {
  name: 'companies',
  setUp(server) {
    const { store } = server;
    server.get('/company/getCompanyType', 'everyone', () => companyTypes);
    server.get('/company/getpaymentTerm', 'everyone', () => paymentTerms);

    server.post('/company/getCompanyList', 'everyone', (call) =>
      ownCompanies
        .list(call)
        .sort((a, b) => compareNames(a.companyname, b.companyname))
        .map(listed),
    );

    server.post('/company/getUpdatedCompany', 'manage', { company }, (call) => [detailed(call, call.sent.company)]);

    // A new company has nothing to compare with, so `acceptedLabels` gets an empty list and the
    // history gets `undefined` as the state before. `customerId` stands after the spread, so it
    // wins over a sent value of that name.
    unlimitedUsers(server).post('/company/addCompany', formsWithCompany, companyForm, (call) => {
      const labels = acceptedLabels(call, [], call.sent.labels);
      const added = companies(store).insert({ ...call.sent, labels, customerId: call.customer.id });
      writeChanges(call, 'company', companyForm, undefined, added);
      return { insertId: added.id };
    });

    server.post('/company/editCompanyIntern', 'manage', { company, ...companyForm }, (call) => {
      // The record has to be taken out of the form, or it would be stored as a field of the
      // company.
      const { company, ...form } = call.sent;
      const guests = contacts(store).by('companyId', company.id);
      // The stays are found by way of the company's contacts, and before the change is made.
      const concerned = staysToCome(
        call,
        guests.map(({ id }) => id),
        'contactId',
      );
      // The change is handed over as a function, so that `changePrices` decides when it runs. A
      // refusal in `changeCompany` is thrown from in there.
      changePrices(server, call, concerned, () => changeCompany(call, company, form));
      return { companyId: company.id };
    });
  },
  sample: addSampleCompanies,
};

function listed({ id, companyname, companytypeId, city, paymenttermId, bookingCode, active }: Company): CompanyRecord {
  return {
    companyId: id,
    companyname,
    companytypeId,
    companytypeName: companyTypeName(companytypeId),
    city,
    paymenttermname: paymentTermName(paymenttermId),
    bookingCode,
    active,
  };
}

/**
 * Absent contact details become null, because undefined would be dropped from JSON. The type names
 * follow the order of `contactTypes`, not that of the contact's ids, and a contact without types
 * gets an empty string.
 */
function detailed(asker: Asker, { id, ...company }: Company): CompanyRecord {
  return {
    ...company,
    companyId: id,
    relatedContacts: linkableContacts.by(asker, 'companyId', id).map((contact) => ({
      guestMasterId: contact.id,
      firstName: contact.firstName,
      lastName: contact.lastName,
      email: contact.email ?? null,
      MobilePhone: contact.MobilePhone ?? null,
      activeStatus: contact.activeStatus,
      contactTypes: contactTypes
        .filter(({ contacttypeId }) => contact.contactTypes.includes(contacttypeId))
        .map(({ contacttypename }) => contacttypename)
        .join(','),
    })),
  };
}
