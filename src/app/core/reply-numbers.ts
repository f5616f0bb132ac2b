/*
 * Declares which members of the replies are numbers or flags though their names don't end in "id".
 * Importing it is enough: the calls fill the tables in `replies.ts`, which `settled` consults for
 * each reply converted from then on. A name given alone applies to every record, whichever heading
 * it stands under here, so it must not be the name of a text elsewhere: a "12" there would become
 * 12. Names are compared with their exact case. A name that is a number only in some records needs
 * a sign as second argument, and a further call with the same sign replaces the earlier one.
 */
import { expectNumbers } from './replies';

// It comes with the first page or dialog that has fields (`shared/forms/form-providers.ts`), and so never with the first
// load: the services of the frame and of the guests' pages name their own.

// administration
expectNumbers('extensionActive tagOrder successfullLogin guestsReceived numberOfInserts numberOfCancellations');
// core
expectNumbers('activeFlag systemaccess isinvoicepayee notificationFlag configOverride allowed');
// dashboard
expectNumbers('noadults periodLength distance boolValue listValue readOnly');
// documents
expectNumbers(
  'counterSign counterSignManually encryptDocument includeUnencrypted multipleSigners requireDate requirePrintedName requireSignature encrypted',
);
// expenses
expectNumbers('totalAmt amount price baseprice quantity tax lineTotalAmount estimatedPrice finished');
// guest-messages
expectNumbers(
  'messageStatus isAutomaticMessage sentAfterManual sendInternational weruleassigned backgroundMessage forceinvoicestatus autoChargeInvoice sendTextMessage sendEmailMessage sendFaxMessage sendConciergeMessage recipientIsGuest startDateOffset',
);
// guest-services
expectNumbers(
  'IsSpecial ServiceAvailability ServiceValue activateTextbox textboxRequired optionsRequired showInTaskManager startHour endHour deliveryTimePadding maxSelectedOptions',
);
// Elsewhere `value` may hold a text, so it is converted only beside a member
// `refServiceItemOptionId`. In a list, the first row decides this for all rows.
expectNumbers('value', 'refServiceItemOptionId');
// The slash and the brackets mean the rows of a list that answers the request
// `getOptionsByCustomer`, as these rows have no member to be known by.
expectNumbers('option', '/getOptionsByCustomer[]');
// invoices
expectNumbers(
  'totalamount usedamount baseamount qbsync level guestschedule dayofinterval financiallist total days paymentamount autopayment stripeACH page perPage offsetdays custominvoiceitemschedulefrequency groupcharges optional isExpense recipientispayee taxratepercentage taxratenightly taxratedaily taxableThreshold',
);
// labels
expectNumbers(
  'rule syncstatus baseroom selected showInGuestRow expense startDateArrival endDateDeparture weathercelcius valueOrder TabletStatus order updateGuestDisplay systemTag readonly importantField isguestinstance buildingstructure isFunctionalLabel valuebool valueint valuelist valueuser valuecontact valuecompany recordType',
);
// message-templates
expectNumbers('rateCodeList negation guestCount');
// offers
expectNumbers('statusFlagsList offerStatus displayOn');
// placeholders
expectNumbers('module');
// posts
expectNumbers(
  'question required addFile addText lowRating alertStaff defaultSurvey preventLowFeedback sendSurveyNotification includeSignature anomwebAuth',
);
// Applies to the rows of a list that stands under `condition`.
expectNumbers('value maxvalue', '/condition[]');
// Converts `response` only in records that have a `responseDescription` too.
expectNumbers('response', 'responseDescription');
// rates
expectNumbers('startday endday percentage flatfee rates default unitCount occupancy count');
// records
expectNumbers('estimatedSize realSize');
// reports
expectNumbers('col row sizex sizey ownReport sharedReport sharedTemplate copyCount');
// rooms
expectNumbers('excludeocccheck isUpgradePackage packagePerStay nightlyUpgradeRate roomTypeOrder upgradePossible');
// tasks
expectNumbers('dueAfter reminderBefore hasSchedule defaultTaskTemplate loggedinuser');
// workflowengine
expectNumbers(
  'singleexecution executeimmediately template preventtriggerworkflows guestinstance ifNotExists addTag targetvaluebool newvaluebool newvaluelist newvaluenumber norecordIds executiongroup linenumber numberopenbrackets numberclosebrackets intervaltime startdateoffset runCount singleSelect multiSelect',
);
