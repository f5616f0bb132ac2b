import { expectLists } from '../core/replies';

// The frame loads this file: which lists a record has doesn't depend on the page that asks for it.
expectLists({
  // administration
  '/getGroupedConfig[]': 'config',
  '/getExtensionLabels': 'building room',
  selectorList: 'selectorList',
  '/getImportEmailMetaData': 'domains fields',
  // booking-widget
  '/getBookingConfigOptions': 'config mapping',
  // companies
  parentCompanyId: 'discountRateTypes labels relatedContacts',
  // core
  '/getList': 'employeeDetails',
  security: 'security',
  // dashboard
  '/getDashboard[]': 'items roomLabels availabilityStart availabilityEnd',
  dashboardConfigurationId: 'options',
  showRooms: 'customerTabletId',
  '/roomLabels': 'labels',
  // documents
  viewerCustomerMessageId: 'files secondarySigners documentInstanceAuthorizedViewers',
  // expenses
  journalRecordType: 'lineItems',
  lineTotalAmount: 'financiallist',
  financiallist: 'financiallist',
  '/getJournalMeta': 'journalEntryFor journalStatus expenseType refExpenseType paymentMethod',
  // guest-messages
  attachments: 'attachments',
  CustomerMessageId: 'attachmentList',
  '/getMessagesByCustomer': 'customerMessages',
  '/getMessagesMetaData':
    'messageTypes guestInstanceTypes scheduledDays notificationTypes labelsByModule labelsByType messageRecipients departments roomTypes',
  setRecipients: 'setRecipients',
  attachmentList: 'attachmentList',
  // guest-services
  ServiceDesc: 'gueststatusId',
  // internal-chat
  topicName: 'topicUsers',
  // invoices
  taxratetypeIds: 'taxratetypeIds',
  invoicestartdate: 'charges',
  taxrates: 'taxrates',
  chargename: 'taxrates',
  qb_invoiceId: 'sentMessages charges cmdetails payments',
  '/getCustomerInvoices[]': 'linked',
  '/getInvoiceItemTemplateScheduleMetadata':
    'priceTypes payeeTypes invoiceItemScheduleFrequencies invoiceItemScheduleConfig taxRateTypes invoiceItemScheduleFrequencyTypes rateTypes subRateTypes',
  '/addBulkInvoices[]': 'chargeIds',
  lineitems: 'lineitems',
  cminvoiceInfo: 'cminvoiceInfo',
  '/getCreditMemoClases': 'listItems',
  '/getCreditMemoProductServices': 'listItems',
  refAccounts: 'refAccounts',
  roomTypes: 'roomTypes',
  roomTypeNames: 'roomTypeNames',
  // labels
  '/getTagMetaData': 'modules valueTypes guestTypes contactTypes companyTypes functionalLabelTypes countries',
  moduleNames: 'moduleId values additionalInfo',
  labelViewIds: 'labelViewIds',
  labelviewname: 'moduleIds',
  '/getConditions': 'contactTypeVal hierarchyTypeVal instacneTypeVal status contactStatus',
  '/getFields': 'addtionalFields standardField',
  fieldvisibilityId: 'guestinstancetypeId instancetypeId tagId standardfieldId contacttypeId statusflagId',
  guestVisibilityId: 'guestinstancetypeId guestpanelsId gueststatusId instancetypeId',
  // message-templates
  '/getMessageById': 'customerMessages',
  messageRecipients: 'messageRecipients',
  messageCC: 'messageCC',
  messageBCC: 'messageBCC',
  rateCodeList: 'rateCodeList',
  companyFilter: 'companyFilter',
  '/tagFilterLines': 'labels',
  '/getCustomerKeywords': 'customerKeywords keywordPlacholders',
  customerKeywordId: 'placeholders',
  // offers
  offerUrl: 'statusFlagsList buildings companyFilter tagFilter',
  // placeholders
  '/getContentMetadata': 'placeholders conditions',
  values: 'values',
  '/conditions[]': 'values',
  // posts
  postTypeId: 'media surveys comments',
  parentCommunicationId: 'replies',
  restrictSubmission: 'questions',
  questionSurveyTypeId: 'questions groupedQuestions',
  filterLines: 'filterLines',
  statuses: 'statuses',
  departments: 'departments',
  subQuestions: 'subQuestions',
  scaleName: 'scaleList',
  '/getQuestionsInfo': 'questions questionTypes scaleDetails',
  '/groupedQuestions[]': 'questions',
  '/subQuestions[]': 'condition',
  // rates
  '/getDiscountTemplates': 'discountTemplates',
  discountemplatename: 'range',
  '/groupRates': 'allGroups',
  '/group': 'individual',
  '/common': 'rateIds',
  // records
  '/getGuestsByRoom': 'guestInfo',
  guestdata: 'addfields',
  GuestMasterId: 'contactType',
  '/tasktab': 'tasks',
  '/chattab': 'chatmessages',
  chargeUpdates: 'chargeUpdates',
  '/getGuests': 'guestInfo',
  guestTitle: 'tags',
  '/getGMFilterMetaData': 'buildingTags loyalty instanceTypes customers',
  // reports
  reportframeworkId: 'parameters',
  parametertypeId: 'parametervalues',
  dataobjectname: 'subobjects',
  tabulardata: 'tabulardata',
  // rooms
  '/getExclusions': 'newList excluded',
  '/getRoomSharingInfo': 'roomSharedCustomer allDestinationCustomer',
  assignedLabels: 'assignedLabels',
  // tasks
  '/questiondata': 'questions scales responseInfo pastEvaluations',
  chatStatus: 'fullUsers worklog tags',
  repeatWeekdays: 'repeatWeekdays',
  '/getReqsGroupedByUser': 'filteredTasks unassignedTasks',
  '/filteredTasks[]': 'mappedTasks',
  taskname: 'fullUsers',
  // workflowengine
  executeimmediately: 'timeTriggers valueTriggers actions',
  '/getMetadata':
    'refworkflowtriggertype workflowengineobject workflowenginerecord refaction reftransactionworkflowtype workflowenginefield refvalueoperator refconnector refintervaltimetype refintervalday refoffsettype workflowactiontype refmodule targetrecordtype refdatatype broadcastevent',
  '/getCustomerValues': 'tasktemplates customermessages serviceitems invoiceitemtemplates customerquestions',
  valuesql: 'configHintTrigger',
  recordsql: 'configHintAction',
  triggersql: 'intervaldays configHintTimeTrigger',
  configurationdescription: 'dataOptions values',
});
