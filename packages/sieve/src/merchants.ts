/**
 * The merchants that are known from the start. A description belongs to the longest pattern
 * that it holds, and of equally long ones to the first.
 */

import type { CATEGORIES } from "./categories.ts";

/**
 * One row of the table: a pattern with the labels that a line gets when the pattern is found in
 * it. A merchant whom banks write in several ways has a row for each, such as "WHOLEFDS" and
 * "WHOLE FOODS". Such rows should agree in name and icon, or the same shop shows up differently
 * from line to line; the tests check the icon. The category and its part are not written in each
 * row but are added by the function at the end.
 */
export interface MerchantEntry {
  /** The piece of a bank's description that names the merchant, in either case. */
  p: string;
  /**
   * The name for display, which other code also compares letter by letter. The matcher knows
   * "PayPal", "Venmo" and "Zelle" by it as mere carriers of money, so renaming one of these here
   * without changing it there would let it win over the shop that the line names. A name wholly in
   * capitals, like "IKEA" or "KFC", also tells normalizeMerchantName to leave that name as it is,
   * whereas "Aldi" lets "ALDI" become "Aldi".
   */
  name: string;
  /**
   * More than a label for the matcher: merchants under "Groceries" and "Shopping" are taken for
   * large stores, whose lines may name a department. "WALMART PHARMACY" is thus moved to
   * Healthcare, though the row says Shopping. For the other categories such words change nothing.
   */
  cat: string;
  /**
   * The finer label within the category. The value "ATM" has an effect of its own: the matcher
   * passes over such rows in lines about fees, since those lines name the cash machine as well.
   */
  sub: string;
  /**
   * May be left out, in which case the matcher returns an empty list. "subscription" and
   * "essential" are set row by row here, not derived from the category, so a new row in a group
   * whose neighbours have tags needs its own.
   */
  tags?: readonly string[];
  /** The name of the merchant's picture, which several merchants may share. */
  icon?: string;
}

/**
 * The groups are for the reader: the matcher weighs patterns by length, so the place in the list
 * decides only between equally long ones. "SAFEWAY FUEL" wins over "SAFEWAY", and "AMAZON PRIME
 * VIDEO" over "AMAZON PRIME", wherever they stand. Some patterns end in a blank, like "BP " or
 * "UBER ", and the blank is part of them, so it must not be trimmed. General words such as
 * "DENTAL", "SALON" or "UNIVERSITY" are short enough to give way to longer names. A new pattern
 * should be tried against the lines in the tests, as it may take lines from a shorter one.
 */
export const MERCHANTS: readonly MerchantEntry[] = [
  // GROCERIES

  // Supermarkets
  ...rows("Groceries", "Supermarket", [
    { p: "TRADER JOE", name: "Trader Joe's", icon: "traderjoes" },
    { p: "WHOLE FOODS", name: "Whole Foods", icon: "wholefoods" },
    { p: "WHOLEFDS", name: "Whole Foods", icon: "wholefoods" },
  ]),
  ...rows("Transportation", "Fuel", [{ p: "SAFEWAY FUEL", name: "Safeway Fuel", icon: "safeway" }]),
  ...rows("Groceries", "Supermarket", [
    { p: "SAFEWAY", name: "Safeway", icon: "safeway" },
    { p: "ALBERTSONS", name: "Albertsons" },
    { p: "KROGER", name: "Kroger" },
    { p: "PUBLIX", name: "Publix" },
    { p: "H-E-B", name: "H-E-B" },
    { p: "HEB ", name: "H-E-B" },
    { p: "MEIJER", name: "Meijer" },
    { p: "ALDI", name: "Aldi", icon: "aldi" },
    { p: "LIDL", name: "Lidl", icon: "lidl" },
    { p: "FOOD LION", name: "Food Lion" },
    { p: "GIANT FOOD", name: "Giant Food" },
    { p: "GIANT EAGLE", name: "Giant Eagle" },
    { p: "STOP & SHOP", name: "Stop & Shop" },
    { p: "SHOPRITE", name: "ShopRite" },
    { p: "WEGMANS", name: "Wegmans" },
  ]),
  ...rows("Groceries", "Specialty/Organic", [
    { p: "SPROUTS", name: "Sprouts", icon: "sprouts" },
    { p: "FRESH MARKET", name: "Fresh Market" },
    { p: "FRESH THYME", name: "Fresh Thyme" },
    { p: "NATURAL GROCERS", name: "Natural Grocers" },
    { p: "EARTH FARE", name: "Earth Fare" },
  ]),
  ...rows("Groceries", "Supermarket", [
    { p: "PIGGLY WIGGLY", name: "Piggly Wiggly" },
    { p: "WINN-DIXIE", name: "Winn-Dixie" },
    { p: "WINN DIXIE", name: "Winn-Dixie" },
    { p: "FOOD4LESS", name: "Food 4 Less" },
    { p: "RALPHS", name: "Ralphs" },
    { p: "VONS", name: "Vons" },
    { p: "HARRIS TEETER", name: "Harris Teeter" },
    { p: "HANNAFORD", name: "Hannaford" },
    { p: "MARKET BASKET", name: "Market Basket" },
    { p: "STATER BROS", name: "Stater Bros." },
    { p: "WINCO", name: "WinCo" },
    { p: "SAVE-A-LOT", name: "Save A Lot" },
    { p: "GROCERY OUTLET", name: "Grocery Outlet" },
    { p: "SMART & FINAL", name: "Smart & Final" },
    { p: "ACME MARKET", name: "Acme Markets" },
    { p: "BI-LO", name: "BI-LO" },
    { p: "INGLES", name: "Ingles" },
  ]),
  ...rows("Groceries", "Specialty/Organic", [{ p: "EREWHON", name: "Erewhon" }]),

  // Wholesale Clubs
  ...rows("Groceries", "Wholesale Club", [
    { p: "COSTCO WHSE", name: "Costco", icon: "costco" },
    { p: "COSTCO WHOLESALE", name: "Costco", icon: "costco" },
  ]),
  ...rows("Subscriptions", "Membership", [
    { p: "COSTCO MEMBERSHIP", name: "Costco Membership", tags: ["subscription"], icon: "costco" },
  ]),
  ...rows("Groceries", "Wholesale Club", [
    { p: "SAMS CLUB", name: "Sam's Club", icon: "samsclub" },
    { p: "SAM'S CLUB", name: "Sam's Club", icon: "samsclub" },
    { p: "BJS WHOLESALE", name: "BJ's Wholesale" },
    { p: "BJ'S WHOLESALE", name: "BJ's Wholesale" },
  ]),

  // Convenience Stores
  ...rows("Groceries", "Convenience Store", [
    { p: "7-ELEVEN", name: "7-Eleven", icon: "seveneleven" },
    { p: "CIRCLE K", name: "Circle K" },
    { p: "WAWA", name: "Wawa" },
    { p: "SHEETZ", name: "Sheetz" },
    { p: "QUIKTRIP", name: "QuikTrip" },
    { p: "RACETRAC", name: "RaceTrac" },
    { p: "CASEYS", name: "Casey's" },
    { p: "CASEY'S", name: "Casey's" },
    { p: "PILOT TRAVEL", name: "Pilot" },
    { p: "LOVES TRAVEL", name: "Love's" },
    { p: "CUMBERLAND FARMS", name: "Cumberland Farms" },
    { p: "KWIK TRIP", name: "Kwik Trip" },
  ]),

  // DINING

  // Sit-down Restaurants
  ...rows("Dining", "Restaurant", [
    { p: "OLIVE GARDEN", name: "Olive Garden", icon: "olivegarden" },
    { p: "RED LOBSTER", name: "Red Lobster" },
    { p: "OUTBACK", name: "Outback Steakhouse" },
    { p: "APPLEBEE", name: "Applebee's" },
    { p: "CHILI", name: "Chili's", icon: "chilis" },
    { p: "TGI FRIDAY", name: "TGI Friday's" },
    { p: "BUFFALO WILD", name: "Buffalo Wild Wings" },
    { p: "RED ROBIN", name: "Red Robin" },
    { p: "CRACKER BARREL", name: "Cracker Barrel" },
    { p: "DENNY", name: "Denny's" },
    { p: "IHOP", name: "IHOP" },
    { p: "WAFFLE HOUSE", name: "Waffle House" },
    { p: "BOB EVANS", name: "Bob Evans" },
    { p: "TEXAS ROADHOUSE", name: "Texas Roadhouse" },
    { p: "LONGHORN", name: "LongHorn Steakhouse", icon: "longhorn" },
    { p: "CHEESECAKE FACTORY", name: "Cheesecake Factory", icon: "cheesecakefactory" },
    { p: "PF CHANG", name: "P.F. Chang's" },
    { p: "CALIFORNIA PIZZA", name: "California Pizza Kitchen" },
    { p: "BENIHANA", name: "Benihana" },
    { p: "RUTH'S CHRIS", name: "Ruth's Chris" },
    { p: "RUTH S CHRIS", name: "Ruth's Chris" },
    { p: "CAPITAL GRILLE", name: "Capital Grille" },
    { p: "MORTON'S", name: "Morton's" },
    { p: "FLEMING", name: "Fleming's" },
    { p: "CARRABBA", name: "Carrabba's" },
    { p: "BONEFISH GRILL", name: "Bonefish Grill" },
    { p: "CHEDDAR", name: "Cheddar's" },
    { p: "GOLDEN CORRAL", name: "Golden Corral" },
    { p: "CHEESECAKE", name: "Cheesecake Factory", icon: "cheesecakefactory" },
    { p: "YARD HOUSE", name: "Yard House", icon: "yardhouse" },
    { p: "BJ'S RESTAURANT", name: "BJ's Restaurant", icon: "bjsrestaurant" },
    { p: "NOODLES & CO", name: "Noodles & Company" },
    { p: "MAGGIANO", name: "Maggiano's" },
    { p: "SEASONS 52", name: "Seasons 52" },
    { p: "BUCA DI BEPPO", name: "Buca di Beppo" },
  ]),

  // Fast Food
  ...rows("Dining", "Fast Food", [
    { p: "MCDONALD", name: "McDonald's", icon: "mcdonalds" },
    { p: "BURGER KING", name: "Burger King", icon: "burgerking" },
    { p: "WENDY", name: "Wendy's", icon: "wendys" },
    { p: "TACO BELL", name: "Taco Bell", icon: "tacobell" },
    { p: "CHICK-FIL-A", name: "Chick-fil-A", icon: "chickfila" },
    { p: "SUBWAY", name: "Subway", icon: "subway" },
    { p: "POPEYES", name: "Popeyes", icon: "popeyes" },
    { p: "KFC", name: "KFC", icon: "kfc" },
    { p: "ARBY", name: "Arby's" },
    { p: "JACK IN THE BOX", name: "Jack in the Box" },
    { p: "SONIC DRIVE", name: "Sonic" },
    { p: "CARL'S JR", name: "Carl's Jr." },
    { p: "HARDEE", name: "Hardee's" },
    { p: "FIVE GUYS", name: "Five Guys", icon: "fiveguys" },
    { p: "IN-N-OUT", name: "In-N-Out", icon: "innout" },
    { p: "WHATABURGER", name: "Whataburger" },
    { p: "PANDA EXPRESS", name: "Panda Express", icon: "pandaexpress" },
    { p: "CHIPOTLE", name: "Chipotle", icon: "chipotle" },
    { p: "QDOBA", name: "Qdoba" },
    { p: "PANERA", name: "Panera Bread" },
    { p: "JIMMY JOHN", name: "Jimmy John's" },
    { p: "JERSEY MIKE", name: "Jersey Mike's" },
    { p: "FIREHOUSE SUBS", name: "Firehouse Subs" },
    { p: "WINGSTOP", name: "Wingstop" },
    { p: "RAISING CANE", name: "Raising Cane's" },
    { p: "ZAXBY", name: "Zaxby's" },
    { p: "CULVER", name: "Culver's" },
    { p: "SHAKE SHACK", name: "Shake Shack" },
    { p: "WHITE CASTLE", name: "White Castle" },
    { p: "EL POLLO LOCO", name: "El Pollo Loco" },
    { p: "DEL TACO", name: "Del Taco" },
    { p: "POTLE", name: "Chipotle", icon: "chipotle" },
    { p: "SWEETGREEN", name: "Sweetgreen" },
    { p: "CAVA", name: "CAVA" },
    { p: "MOE'S SOUTHWEST", name: "Moe's" },
    { p: "TROPICAL SMOOTHIE", name: "Tropical Smoothie" },
  ]),

  // Coffee
  ...rows("Dining", "Coffee", [
    { p: "STARBUCKS", name: "Starbucks", icon: "starbucks" },
    { p: "PEETS COFFEE", name: "Peet's Coffee", icon: "peetscoffee" },
    { p: "PEET'S COFFEE", name: "Peet's Coffee", icon: "peetscoffee" },
    { p: "DUNKIN", name: "Dunkin'" },
    { p: "DUTCH BROS", name: "Dutch Bros" },
    { p: "TIM HORTON", name: "Tim Hortons" },
    { p: "CARIBOU COFFEE", name: "Caribou Coffee" },
    { p: "PHILZ", name: "Philz Coffee" },
    { p: "BLUE BOTTLE", name: "Blue Bottle Coffee" },
    { p: "INTELLIGENTSIA", name: "Intelligentsia" },
  ]),

  // Pizza
  ...rows("Dining", "Pizza", [
    { p: "DOMINO", name: "Domino's", icon: "dominos" },
    { p: "PIZZA HUT", name: "Pizza Hut", icon: "pizzahut" },
    { p: "PAPA JOHN", name: "Papa John's" },
    { p: "LITTLE CAESARS", name: "Little Caesars" },
    { p: "PAPA MURPHY", name: "Papa Murphy's" },
    { p: "MOD PIZZA", name: "MOD Pizza" },
    { p: "ROUND TABLE", name: "Round Table Pizza" },
    { p: "MARCOS PIZZA", name: "Marco's Pizza" },
  ]),

  // Food Delivery
  ...rows("Dining", "Food Delivery", [
    { p: "DOORDASH", name: "DoorDash", icon: "doordash" },
    { p: "UBER EATS", name: "Uber Eats", icon: "ubereats" },
    { p: "UBEREATS", name: "Uber Eats", icon: "ubereats" },
    { p: "GRUBHUB", name: "Grubhub", icon: "grubhub" },
    { p: "POSTMATES", name: "Postmates", icon: "postmates" },
    { p: "INSTACART", name: "Instacart", icon: "instacart" },
    { p: "GOPUFF", name: "Gopuff" },
  ]),

  // Bakery / Dessert / Ice Cream
  ...rows("Dining", "Ice Cream", [
    { p: "BASKIN ROBBINS", name: "Baskin-Robbins" },
    { p: "COLD STONE", name: "Cold Stone" },
    { p: "DAIRY QUEEN", name: "Dairy Queen" },
    { p: "JAMBA", name: "Jamba" },
    { p: "SMOOTHIE KING", name: "Smoothie King" },
  ]),
  ...rows("Dining", "Bakery/Dessert", [
    { p: "KRISPY KREME", name: "Krispy Kreme" },
    { p: "CINNABON", name: "Cinnabon" },
    { p: "NOTHING BUNDT", name: "Nothing Bundt Cakes" },
    { p: "INSOMNIA COOKIES", name: "Insomnia Cookies" },
    { p: "CRUMBL", name: "Crumbl Cookies" },
  ]),

  // Bar / Brewery
  ...rows("Dining", "Bar/Brewery", [
    { p: "SPORTS BAR", name: "Sports Bar" },
    { p: "WINE.COM", name: "Wine.com", icon: "winecom" },
    { p: "TOTAL WINE", name: "Total Wine", icon: "totalwine" },
    { p: "BEVMO", name: "BevMo", icon: "bevmo" },
    { p: "BINNY'S", name: "Binny's" },
  ]),

  // HOUSING

  ...rows("Housing", "Mortgage", [
    { p: "WELLS FARGO MTG", name: "Wells Fargo Mortgage", icon: "wellsfargo" },
    { p: "UNITEDWHOLESALE", name: "United Wholesale Mortgage", icon: "uwm" },
    { p: "ROCKET MORTGAGE", name: "Rocket Mortgage" },
    { p: "QUICKEN LOANS", name: "Quicken Loans" },
    { p: "PENNYMAC", name: "Pennymac" },
    { p: "MR COOPER", name: "Mr. Cooper", icon: "mrcooper" },
    { p: "NSM DBAMR", name: "Mr. Cooper", tags: ["recurring", "loan"], icon: "mrcooper" },
    { p: "FREEDOM MORTGAGE", name: "Freedom Mortgage" },
    { p: "LOANCARE", name: "LoanCare" },
    { p: "NATIONSTAR", name: "Nationstar" },
  ]),
  ...rows("Housing", "Rent", [
    { p: "STURENTS", name: "StuRents", tags: ["recurring", "essential"] },
  ]),
  ...rows("Housing", "HOA", [{ p: "HOA DES:DUES", name: "HOA Dues", icon: "hoa" }]),
  ...rows("Housing", "Home Maintenance", [
    { p: "HOME DEPOT", name: "Home Depot", icon: "homedepot" },
    { p: "LOWES", name: "Lowe's", icon: "lowes" },
    { p: "LOWE'S", name: "Lowe's", icon: "lowes" },
    { p: "MENARDS", name: "Menards" },
    { p: "ACE HARDWARE", name: "Ace Hardware" },
    { p: "TRUE VALUE", name: "True Value" },
  ]),
  ...rows("Housing", "Furniture/Decor", [
    { p: "IKEA", name: "IKEA", icon: "ikea" },
    { p: "POTTERY BARN", name: "Pottery Barn" },
    { p: "CRATE & BARREL", name: "Crate & Barrel" },
    { p: "CB2", name: "CB2" },
    { p: "WILLIAMS SONOMA", name: "Williams Sonoma" },
    { p: "RESTORATION HW", name: "Restoration Hardware" },
    { p: "WEST ELM", name: "West Elm" },
    { p: "PIER 1", name: "Pier 1" },
    { p: "WORLD MARKET", name: "World Market" },
    { p: "WAYFAIR", name: "Wayfair" },
    { p: "BED BATH", name: "Bed Bath & Beyond" },
    { p: "OVERSTOCK", name: "Overstock" },
  ]),

  // UTILITIES

  // Electric
  ...rows("Utilities", "Electric", [
    { p: "PG&E", name: "PG&E", tags: ["essential"], icon: "pge" },
    { p: "PACIFIC GAS", name: "PG&E", tags: ["essential"], icon: "pge" },
    { p: "SOUTHERN CALIFORNIA EDISON", name: "SCE", tags: ["essential"] },
    { p: "DUKE ENERGY", name: "Duke Energy", tags: ["essential"] },
    { p: "FLORIDA POWER", name: "Florida Power", tags: ["essential"] },
    { p: "DOMINION ENERGY", name: "Dominion Energy", tags: ["essential"] },
    { p: "COMED", name: "ComEd", tags: ["essential"] },
    { p: "XCEL ENERGY", name: "Xcel Energy", tags: ["essential"] },
    { p: "ENTERGY", name: "Entergy", tags: ["essential"] },
    { p: "EVERSOURCE", name: "Eversource", tags: ["essential"] },
    { p: "CON EDISON", name: "Con Edison", tags: ["essential"] },
    { p: "AEP", name: "AEP", tags: ["essential"] },
    { p: "PEPCO", name: "Pepco", tags: ["essential"] },
  ]),

  // Water
  ...rows("Utilities", "Water/Sewer", [
    { p: "EAST BAY MUD", name: "East Bay MUD", tags: ["essential"] },
    { p: "WATER AUTHORITY", name: "Water Authority", tags: ["essential"] },
    { p: "WATER DEPT", name: "Water Department", tags: ["essential"] },
    { p: "WATER UTILITY", name: "Water Utility", tags: ["essential"] },
  ]),

  // Garbage
  ...rows("Utilities", "Water", [
    {
      p: "CALIFORNIA WATER",
      name: "California Water Service",
      tags: ["essential"],
      icon: "californiawater",
    },
  ]),
  ...rows("Utilities", "Garbage", [
    {
      p: "REPUBLIC SERVICES",
      name: "Republic Services",
      tags: ["essential"],
      icon: "republicservices",
    },
    { p: "WASTE MANAGEMENT", name: "Waste Management", tags: ["essential"] },
    { p: "WASTE CONNECT", name: "Waste Connections", tags: ["essential"] },
  ]),

  // Internet / Cable
  ...rows("Utilities", "Internet", [
    { p: "COMCAST", name: "Comcast/Xfinity", tags: ["essential", "subscription"], icon: "comcast" },
    { p: "XFINITY", name: "Xfinity", tags: ["essential", "subscription"], icon: "comcast" },
    { p: "SPECTRUM", name: "Spectrum", tags: ["essential", "subscription"], icon: "spectrum" },
    { p: "COX COMM", name: "Cox Communications", tags: ["essential", "subscription"] },
    { p: "CENTURYLINK", name: "CenturyLink", tags: ["essential", "subscription"] },
    { p: "FRONTIER COMM", name: "Frontier", tags: ["essential", "subscription"] },
    {
      p: "GOOGLE FIBER",
      name: "Google Fiber",
      tags: ["essential", "subscription"],
      icon: "google",
    },
    { p: "OPTIMUM", name: "Optimum", tags: ["essential", "subscription"] },
  ]),

  // Phone
  ...rows("Utilities", "Phone", [
    { p: "T-MOBILE", name: "T-Mobile", tags: ["essential", "subscription"] },
    {
      p: "VERIZON WIRELESS",
      name: "Verizon",
      tags: ["essential", "subscription"],
      icon: "verizon",
    },
    { p: "VERIZON WRL", name: "Verizon", tags: ["essential", "subscription"], icon: "verizon" },
    { p: "AT&T WIRELESS", name: "AT&T", tags: ["essential", "subscription"], icon: "atandt" },
    { p: "AT&T MOBILITY", name: "AT&T", tags: ["essential", "subscription"], icon: "atandt" },
    { p: "SPRINT", name: "Sprint", tags: ["essential", "subscription"] },
    { p: "GOOGLE FI", name: "Google Fi", tags: ["essential", "subscription"], icon: "google" },
    { p: "MINT MOBILE", name: "Mint Mobile", tags: ["essential", "subscription"] },
    { p: "VISIBLE", name: "Visible", tags: ["essential", "subscription"] },
    { p: "US CELLULAR", name: "UScellular", tags: ["essential", "subscription"] },
    { p: "CRICKET WIRELESS", name: "Cricket Wireless", tags: ["essential", "subscription"] },
    { p: "METRO BY T-MOBILE", name: "Metro by T-Mobile", tags: ["essential", "subscription"] },
    { p: "BOOST MOBILE", name: "Boost Mobile", tags: ["essential", "subscription"] },
    { p: "LYCAMOBILE", name: "Lycamobile", tags: ["essential", "recurring", "subscription"] },
  ]),

  // TRANSPORTATION

  // Fuel
  ...rows("Transportation", "Fuel", [
    { p: "SHELL OIL", name: "Shell", icon: "shell" },
    { p: "SHELL SERVICE", name: "Shell", icon: "shell" },
    { p: "CHEVRON", name: "Chevron", icon: "chevron" },
    { p: "EXXON", name: "Exxon" },
    { p: "MOBIL", name: "Mobil", icon: "mobil" },
    { p: "BP ", name: "BP" },
    { p: "TEXACO", name: "Texaco" },
    { p: "MARATHON", name: "Marathon" },
    { p: "SUNOCO", name: "Sunoco" },
    { p: "VALERO", name: "Valero" },
    { p: "PHILLIPS 66", name: "Phillips 66" },
    { p: "SINCLAIR", name: "Sinclair" },
    { p: "MURPHY USA", name: "Murphy USA" },
    { p: "SPEEDWAY", name: "Speedway" },
    { p: "COSTCO GAS", name: "Costco Gas" },
    { p: "SAMS GAS", name: "Sam's Gas" },
    { p: "ARCO", name: "ARCO" },
    { p: "76 GAS", name: "76" },
    { p: "CITGO", name: "CITGO" },
  ]),

  // EV Charging
  ...rows("Transportation", "EV Charging", [{ p: "TESLA", name: "Tesla", icon: "tesla" }]),

  // Auto Maintenance
  ...rows("Transportation", "Auto Maintenance", [
    { p: "AUTOZONE", name: "AutoZone", icon: "autozone" },
    { p: "O'REILLY AUTO", name: "O'Reilly Auto" },
    { p: "ADVANCE AUTO", name: "Advance Auto Parts" },
    { p: "NAPA AUTO", name: "NAPA" },
    { p: "JIFFY LUBE", name: "Jiffy Lube" },
    { p: "VALVOLINE", name: "Valvoline", icon: "valvoline" },
    { p: "MIDAS", name: "Midas" },
    { p: "PEP BOYS", name: "Pep Boys" },
    { p: "FIRESTONE", name: "Firestone" },
    { p: "GOODYEAR", name: "Goodyear" },
    { p: "DISCOUNT TIRE", name: "Discount Tire" },
    { p: "LES SCHWAB", name: "Les Schwab" },
    { p: "MAACO", name: "Maaco" },
    { p: "SAFELITE", name: "Safelite" },
    { p: "CARMAX", name: "CarMax" },
  ]),

  // Vehicle Payment / Lease
  ...rows("Transportation", "Auto Maintenance", [
    { p: "HONDA FINANCIAL", name: "Honda Financial", icon: "honda" },
    { p: "TOYOTA FINANCIAL", name: "Toyota Financial", icon: "toyota" },
    { p: "FORD MOTOR CREDIT", name: "Ford Credit", icon: "ford" },
    { p: "GM FINANCIAL", name: "GM Financial", icon: "generalmotors" },
    { p: "ALLY AUTO", name: "Ally Auto" },
    { p: "CAPITAL ONE AUTO", name: "Capital One Auto" },
  ]),

  // Auto Maker brands (dealerships, service centers, general purchases)
  ...rows("Transportation", "Auto Maintenance", [
    { p: "CHEVROLET", name: "Chevrolet", icon: "chevrolet" },
    { p: "CADILLAC", name: "Cadillac", icon: "cadillac" },
    { p: "VOLKSWAGEN", name: "Volkswagen", icon: "volkswagen" },
    { p: "PORSCHE", name: "Porsche", icon: "porsche" },
    { p: "HYUNDAI", name: "Hyundai", icon: "hyundai" },
    { p: "INFINITI", name: "Infiniti", icon: "infiniti" },
    { p: "CHRYSLER", name: "Chrysler", icon: "chrysler" },
    { p: "MITSUBISHI MOTORS", name: "Mitsubishi", icon: "mitsubishi" },
    { p: "POLESTAR", name: "Polestar", icon: "polestar" },
    { p: "LUCID MOTORS", name: "Lucid Motors", icon: "lucid" },
    { p: "NISSAN", name: "Nissan", icon: "nissan" },
    { p: "SUBARU", name: "Subaru", icon: "subaru" },
    { p: "TOYOTA", name: "Toyota", icon: "toyota" },
    { p: "HONDA", name: "Honda", icon: "honda" },
    { p: "ACURA", name: "Acura", icon: "acura" },
    { p: "MAZDA", name: "Mazda", icon: "mazda" },
    { p: "VOLVO", name: "Volvo", icon: "volvo" },
    { p: "JEEP", name: "Jeep", icon: "jeep" },
    { p: "AUDI ", name: "Audi", icon: "audi" },
    { p: "KIA ", name: "Kia", icon: "kia" },
    { p: "BMW ", name: "BMW", icon: "bmw" },
    { p: "FERRARI", name: "Ferrari", icon: "ferrari" },
    { p: "LAMBORGHINI", name: "Lamborghini", icon: "lamborghini" },
    { p: "MASERATI", name: "Maserati", icon: "maserati" },
    { p: "MCLAREN", name: "McLaren", icon: "mclaren" },
    { p: "ASTON MARTIN", name: "Aston Martin", icon: "astonmartin" },
  ]),

  // Rideshare
  ...rows("Transportation", "Rideshare", [
    { p: "UBER ", name: "Uber", icon: "uber" },
    { p: "UBER*", name: "Uber", icon: "uber" },
    { p: "LYFT", name: "Lyft", icon: "lyft" },
  ]),

  // Public Transit
  ...rows("Transportation", "Public Transit", [
    { p: "MTA*", name: "MTA", icon: "mta" },
    { p: "BART", name: "BART" },
    { p: "CLIPPER", name: "Clipper Card" },
    { p: "WMATA", name: "WMATA" },
    { p: "SEPTA", name: "SEPTA" },
    { p: "TFL TRAVEL", name: "Transport for London", tags: ["travel"] },
    { p: "TFL.GOV.UK", name: "Transport for London", tags: ["travel"] },
    { p: "BERLINER VERK", name: "BVG Berlin", tags: ["travel"] },
  ]),

  // Parking / Tolls
  ...rows("Transportation", "Parking", [
    { p: "PARKMOBILE", name: "ParkMobile", icon: "parkmobile" },
    { p: "SPOTHERO", name: "SpotHero" },
    { p: "SFO LONG TERM", name: "SFO Parking" },
  ]),
  ...rows("Transportation", "Tolls", [
    { p: "E-ZPASS", name: "E-ZPass" },
    { p: "EZPASS", name: "E-ZPass" },
    { p: "FASTRAK", name: "FasTrak", icon: "fastrak" },
    { p: "SUNPASS", name: "SunPass" },
    { p: "TXTAG", name: "TxTag" },
  ]),

  // DMV / Registration
  ...rows("Transportation", "Registration/DMV", [
    { p: "FD *CA DMV", name: "California DMV", tags: ["annual", "government"], icon: "dmv" },
    { p: "ST OF CA DMV", name: "California DMV", tags: ["annual", "government"], icon: "dmv" },
    { p: "DMV DES:REGISTRATION", name: "DMV Registration", icon: "dmv" },
    { p: "DMV", name: "DMV", icon: "dmv" },
  ]),

  // Car Rental
  ...rows("Transportation", "Car Rental", [
    { p: "ENTERPRISE RENT", name: "Enterprise", icon: "enterprise" },
    { p: "HERTZ", name: "Hertz", icon: "hertz" },
    { p: "AVIS", name: "Avis", icon: "avis" },
    { p: "BUDGET RENT", name: "Budget", icon: "budget" },
    { p: "NATIONAL CAR", name: "National", icon: "national" },
    { p: "DOLLAR RENT", name: "Dollar" },
    { p: "THRIFTY", name: "Thrifty" },
    { p: "SIXT", name: "Sixt" },
    { p: "TURO", name: "Turo", icon: "turo" },
  ]),

  // HEALTHCARE

  // Doctor / Medical
  ...rows("Healthcare", "Doctor/Medical", [
    { p: "KAISER", name: "Kaiser Permanente", icon: "kaiser" },
    { p: "UNITEDHEALTH", name: "UnitedHealth" },
    { p: "AETNA", name: "Aetna" },
    { p: "CIGNA", name: "Cigna" },
    { p: "BLUE CROSS", name: "Blue Cross", icon: "bluecross" },
    { p: "BLUE SHIELD", name: "Blue Shield" },
    { p: "ANTHEM", name: "Anthem" },
    { p: "HUMANA", name: "Humana" },
    { p: "ONE MEDICAL", name: "One Medical" },
    { p: "QUEST DIAG", name: "Quest Diagnostics" },
    { p: "LABCORP", name: "Labcorp" },
    { p: "ZOCDOC", name: "Zocdoc" },
    { p: "URGENT CARE", name: "Urgent Care" },
  ]),

  // Dentist
  ...rows("Healthcare", "Dentist", [
    { p: "GENTLE DENTAL", name: "Gentle Dental" },
    { p: "ASPEN DENTAL", name: "Aspen Dental" },
    { p: "HEARTLAND DENTAL", name: "Heartland Dental" },
    { p: "DENTAL", name: "Dental" },
  ]),

  // Pharmacy
  ...rows("Healthcare", "Pharmacy", [
    { p: "CVS PHARMACY", name: "CVS Pharmacy", icon: "cvs" },
    { p: "CVS/PHARMACY", name: "CVS Pharmacy", icon: "cvs" },
    { p: "WALGREENS", name: "Walgreens", icon: "walgreens" },
    { p: "RITE AID", name: "Rite Aid" },
    { p: "AMAZON PHARMACY", name: "Amazon Pharmacy", icon: "amazon" },
  ]),

  // Vision
  ...rows("Healthcare", "Vision", [
    { p: "LENSCRAFTERS", name: "LensCrafters", icon: "lenscrafters" },
    { p: "PEARLE VISION", name: "Pearle Vision" },
    { p: "WARBY PARKER", name: "Warby Parker" },
    { p: "1-800 CONTACTS", name: "1-800 Contacts" },
    { p: "1800CONTACTS", name: "1-800 Contacts" },
  ]),

  // Mental Health
  ...rows("Healthcare", "Mental Health", [
    { p: "BETTERHELP", name: "BetterHelp", tags: ["subscription"] },
    { p: "TALKSPACE", name: "Talkspace", tags: ["subscription"] },
    { p: "HEADSPACE", name: "Headspace", tags: ["subscription"], icon: "headspace" },
    { p: "CALM.COM", name: "Calm", tags: ["subscription"] },
  ]),

  // INSURANCE

  ...rows("Insurance", "Auto Insurance", [
    { p: "GEICO", name: "GEICO", icon: "geico" },
    { p: "STATE FARM", name: "State Farm" },
    { p: "PROGRESSIVE", name: "Progressive" },
    { p: "ALLSTATE", name: "Allstate" },
    { p: "LIBERTY MUTUAL", name: "Liberty Mutual" },
    { p: "USAA", name: "USAA" },
    { p: "FARMERS INS", name: "Farmers" },
    { p: "NATIONWIDE", name: "Nationwide" },
    { p: "TRAVELERS INS", name: "Travelers" },
    { p: "ERIE INSURANCE", name: "Erie Insurance" },
    { p: "AMERICAN FAMILY", name: "American Family" },
    { p: "AAA INSURANCE", name: "AAA Insurance" },
  ]),
  ...rows("Insurance", "Life Insurance", [
    { p: "METLIFE", name: "MetLife" },
    { p: "PRUDENTIAL", name: "Prudential" },
    { p: "NEW YORK LIFE", name: "New York Life" },
  ]),

  // SHOPPING

  // Clothing
  ...rows("Shopping", "Clothing", [
    { p: "OLD NAVY", name: "Old Navy" },
    { p: "GAP ", name: "Gap", icon: "gap" },
    { p: "BANANA REPUBLIC", name: "Banana Republic" },
    { p: "H&M", name: "H&M", icon: "handm" },
    { p: "ZARA", name: "Zara", icon: "zara" },
    { p: "UNIQLO", name: "Uniqlo", icon: "uniqlo" },
    { p: "NIKE", name: "Nike", icon: "nike" },
    { p: "ADIDAS", name: "Adidas", icon: "adidas" },
    { p: "UNDER ARMOUR", name: "Under Armour", icon: "underarmour" },
    { p: "LULULEMON", name: "Lululemon" },
    { p: "ATHLETA", name: "Athleta" },
    { p: "PATAGONIA", name: "Patagonia" },
    { p: "NORTH FACE", name: "North Face" },
    { p: "COLUMBIA SPORT", name: "Columbia" },
    { p: "J CREW", name: "J.Crew" },
    { p: "ANN TAYLOR", name: "Ann Taylor" },
    { p: "LOFT", name: "Loft" },
    { p: "EXPRESS", name: "Express" },
    { p: "AMERICAN EAGLE", name: "American Eagle" },
    { p: "AEROPOSTALE", name: "Aeropostale" },
    { p: "FOREVER 21", name: "Forever 21" },
    { p: "HOT TOPIC", name: "Hot Topic" },
    { p: "TORRID", name: "Torrid" },
    { p: "LANE BRYANT", name: "Lane Bryant" },
    { p: "ANTHROPOLOGIE", name: "Anthropologie" },
    { p: "FREE PEOPLE", name: "Free People" },
    { p: "CARTERS", name: "Carter's", icon: "carters" },
    { p: "CARTER'S", name: "Carter's", icon: "carters" },
    { p: "OSH KOSH", name: "OshKosh B'Gosh" },
    { p: "CLAIRE", name: "Claire's" },
    { p: "JUSTICE", name: "Justice" },
    { p: "NORDSTROM RACK", name: "Nordstrom Rack", icon: "nordstrom" },
    { p: "NORDSTROM", name: "Nordstrom", icon: "nordstrom" },
    { p: "TJ MAXX", name: "T.J.Maxx", icon: "tjmaxx" },
    { p: "MARSHALLS", name: "Marshalls", icon: "marshalls" },
    { p: "ROSS DRESS", name: "Ross", icon: "ross" },
    { p: "BURLINGTON", name: "Burlington" },
    { p: "LL BEAN", name: "L.L.Bean" },
    { p: "LANDS END", name: "Lands' End" },
    { p: "DSW", name: "DSW" },
    { p: "FAMOUS FOOTWEAR", name: "Famous Footwear" },
    { p: "FOOT LOCKER", name: "Foot Locker", icon: "footlocker" },
    { p: "FINISH LINE", name: "Finish Line" },
  ]),

  // Electronics
  ...rows("Shopping", "Electronics", [{ p: "BEST BUY", name: "Best Buy", icon: "bestbuy" }]),
  ...rows("Transfer", "CC Payment", [{ p: "APPLE CARD", name: "Apple Card", icon: "applecard" }]),
  ...rows("Shopping", "Electronics", [
    { p: "APPLE STORE", name: "Apple Store", icon: "appstore" },
    { p: "MICROSOFT STORE", name: "Microsoft Store", icon: "microsoftstore" },
    { p: "B&H PHOTO", name: "B&H Photo" },
    { p: "MICRO CENTER", name: "Micro Center" },
    { p: "GAMESTOP", name: "GameStop" },
  ]),

  // Department Stores
  ...rows("Shopping", "Department Store", [
    { p: "TARGET", name: "Target", icon: "target" },
    { p: "WALMART", name: "Walmart", icon: "walmart" },
    { p: "KOHLS", name: "Kohl's" },
    { p: "KOHL'S", name: "Kohl's" },
    { p: "MACY", name: "Macy's", icon: "macys" },
    { p: "SAKS", name: "Saks Fifth Avenue" },
    { p: "NEIMAN MARCUS", name: "Neiman Marcus" },
    { p: "JCPENNEY", name: "JCPenney" },
    { p: "DILLARD", name: "Dillard's" },
    { p: "BELK", name: "Belk" },
    { p: "BLOOMINGDALE", name: "Bloomingdale's" },
  ]),

  // Online Retail
  ...rows("Shopping", "Online Retail", [
    { p: "AMAZON.COM", name: "Amazon", tags: ["online"], icon: "amazon" },
    { p: "AMZN MKTP", name: "Amazon Marketplace", tags: ["online"], icon: "amazon" },
    { p: "AMAZON MKTP", name: "Amazon Marketplace", tags: ["online"], icon: "amazon" },
    { p: "ETSY", name: "Etsy", tags: ["online"], icon: "etsy" },
    { p: "EBAY", name: "eBay", tags: ["online"], icon: "ebay" },
    { p: "WISH.COM", name: "Wish", tags: ["online"], icon: "wish" },
    { p: "SHEIN", name: "Shein", tags: ["online"] },
    { p: "TEMU", name: "Temu", tags: ["online"] },
  ]),

  // Sporting Goods
  ...rows("Shopping", "Sporting Goods", [
    { p: "DICKS SPORTING", name: "Dick's Sporting Goods" },
    { p: "DICK'S SPORTING", name: "Dick's Sporting Goods" },
    { p: "ACADEMY SPORTS", name: "Academy Sports" },
    { p: "REI", name: "REI", icon: "rei" },
    { p: "BASS PRO", name: "Bass Pro Shops" },
    { p: "CABELAS", name: "Cabela's" },
    { p: "CABELA'S", name: "Cabela's" },
  ]),

  // Books / Media
  ...rows("Shopping", "Books/Media", [
    { p: "BARNES & NOBLE", name: "Barnes & Noble", icon: "barnesandnoble" },
    { p: "BOOKS-A-MILLION", name: "Books-A-Million" },
    { p: "HALF PRICE BOOKS", name: "Half Price Books" },
    { p: "BOOK DEPOSITORY", name: "Book Depository" },
  ]),

  // Office Supplies
  ...rows("Shopping", "Office Supplies", [
    { p: "STAPLES", name: "Staples", icon: "staples" },
    { p: "OFFICE DEPOT", name: "Office Depot" },
    { p: "FEDEX OFFICE", name: "FedEx Office", icon: "fedex" },
  ]),

  // Crafts / Hobby
  ...rows("Shopping", "Crafts/Hobby", [
    { p: "MICHAELS", name: "Michaels" },
    { p: "HOBBY LOBBY", name: "Hobby Lobby" },
    { p: "JOANN", name: "Joann" },
  ]),

  // ENTERTAINMENT

  // Streaming Services
  ...rows("Entertainment", "Streaming", [
    { p: "NETFLIX", name: "Netflix", tags: ["subscription"], icon: "netflix" },
    { p: "HULU", name: "Hulu", tags: ["subscription"], icon: "hulu" },
    { p: "DISNEYPLUS", name: "Disney+", tags: ["subscription"], icon: "disneyplus" },
    { p: "DISNEY PLUS", name: "Disney+", tags: ["subscription"], icon: "disneyplus" },
    { p: "HBO MAX", name: "HBO Max", tags: ["subscription"], icon: "hbomax" },
    { p: "HBOMAX", name: "HBO Max", tags: ["subscription"], icon: "hbomax" },
    { p: "MAX.COM", name: "Max", tags: ["subscription"], icon: "max" },
    { p: "PARAMOUNT+", name: "Paramount+", tags: ["subscription"], icon: "paramountplus" },
    { p: "PARAMOUNT PLUS", name: "Paramount+", tags: ["subscription"], icon: "paramountplus" },
    { p: "PEACOCK", name: "Peacock", tags: ["subscription"] },
    { p: "APPLE TV", name: "Apple TV", tags: ["subscription"], icon: "appletv" },
    { p: "YOUTUBE PREMIUM", name: "YouTube Premium", tags: ["subscription"], icon: "youtube" },
    { p: "CRUNCHYROLL", name: "Crunchyroll", tags: ["subscription"], icon: "crunchyroll" },
    { p: "ESPN+", name: "ESPN+", tags: ["subscription"] },
    { p: "ESPN PLUS", name: "ESPN+", tags: ["subscription"] },
    { p: "SLING TV", name: "Sling TV", tags: ["subscription"] },
    { p: "FUBO", name: "FuboTV", tags: ["subscription"] },
    { p: "YOUTUBE TV", name: "YouTube TV", tags: ["subscription"], icon: "youtubetv" },
    { p: "DISCOVERY+", name: "Discovery+", tags: ["subscription"] },
    { p: "AMAZON PRIME VIDEO", name: "Prime Video", tags: ["subscription"], icon: "primevideo" },
  ]),

  // Music Services
  ...rows("Entertainment", "Music", [
    { p: "SPOTIFY", name: "Spotify", tags: ["subscription"], icon: "spotify" },
    { p: "APPLE MUSIC", name: "Apple Music", tags: ["subscription"], icon: "applemusic" },
    { p: "PANDORA", name: "Pandora", tags: ["subscription"], icon: "pandora" },
    { p: "SIRIUSXM", name: "SiriusXM", tags: ["subscription"] },
    { p: "SIRIUS XM", name: "SiriusXM", tags: ["subscription"] },
    { p: "TIDAL", name: "Tidal", tags: ["subscription"], icon: "tidal" },
    { p: "AMAZON MUSIC", name: "Amazon Music", tags: ["subscription"], icon: "amazonmusic" },
  ]),

  // Movies / Theater
  ...rows("Entertainment", "Movies/Theater", [
    { p: "AMC THEATRE", name: "AMC Theatres", icon: "amc" },
    { p: "AMC THEATER", name: "AMC Theatres", icon: "amc" },
    { p: "REGAL CINEMA", name: "Regal Cinemas" },
    { p: "CINEMARK", name: "Cinemark" },
    { p: "ALAMO DRAFTHOUSE", name: "Alamo Drafthouse" },
    { p: "FANDANGO", name: "Fandango", icon: "fandango" },
    { p: "IMAX", name: "IMAX" },
  ]),

  // Gaming
  ...rows("Entertainment", "Gaming", [
    { p: "XBOX", name: "Xbox", tags: ["subscription"], icon: "xbox" },
    { p: "PLAYSTATION", name: "PlayStation", tags: ["subscription"], icon: "playstation" },
    { p: "NINTENDO", name: "Nintendo", icon: "nintendo" },
    { p: "STEAM GAMES", name: "Steam", icon: "steam" },
    { p: "STEAM ", name: "Steam", icon: "steam" },
    { p: "EPIC GAMES", name: "Epic Games", icon: "epicgames" },
    { p: "ROBLOX", name: "Roblox", icon: "roblox" },
    { p: "EA.COM", name: "EA", icon: "ea" },
    { p: "BLIZZARD", name: "Blizzard" },
    { p: "GAME PASS", name: "Xbox Game Pass", tags: ["subscription"], icon: "xbox" },
  ]),

  // Sports / Recreation
  ...rows("Entertainment", "Sports/Recreation", [
    { p: "GOLF COURSE", name: "Golf Course" },
    { p: "TOPGOLF", name: "Topgolf" },
    { p: "BOWLERO", name: "Bowlero" },
    { p: "DAVE & BUSTER", name: "Dave & Buster's" },
    { p: "MAIN EVENT", name: "Main Event" },
    { p: "RECREATION.GOV", name: "National Parks" },
    { p: "ULTRAZONE", name: "Ultrazone Laser Tag" },
  ]),

  // Events / Tickets
  ...rows("Entertainment", "Events/Tickets", [
    { p: "TICKETMASTER", name: "Ticketmaster", icon: "ticketmaster" },
    { p: "STUBHUB", name: "StubHub", icon: "stubhub" },
    { p: "LIVE NATION", name: "Live Nation" },
    { p: "SEATGEEK", name: "SeatGeek", icon: "seatgeek" },
    { p: "EVENTBRITE", name: "Eventbrite", icon: "eventbrite" },
  ]),

  // Amusement / Theme Parks
  ...rows("Entertainment", "Amusement", [
    { p: "DISNEY PARK", name: "Disney Parks" },
    { p: "DISNEYLAND", name: "Disneyland" },
    { p: "DISNEY WORLD", name: "Disney World" },
    { p: "UNIVERSAL STUDIOS", name: "Universal Studios" },
    { p: "SIX FLAGS", name: "Six Flags" },
    { p: "CEDAR POINT", name: "Cedar Point" },
    { p: "SEAWORLD", name: "SeaWorld" },
    { p: "LEGOLAND", name: "LEGOLAND" },
    { p: "GREAT WOLF", name: "Great Wolf Lodge" },
    { p: "XCARET", name: "Xcaret Park" },
  ]),

  // TRAVEL

  // Hotels
  ...rows("Vacation", "Hotel", [
    { p: "MARRIOTT", name: "Marriott", icon: "marriott" },
    { p: "HILTON", name: "Hilton", icon: "hilton" },
    { p: "HYATT", name: "Hyatt", icon: "hyatt" },
    { p: "IHG", name: "IHG", icon: "ihg" },
    { p: "BEST WESTERN", name: "Best Western", icon: "bestwestern" },
    { p: "WYNDHAM", name: "Wyndham", icon: "wyndham" },
    { p: "CHOICE HOTEL", name: "Choice Hotels", icon: "choicehotels" },
    { p: "AIRBNB", name: "Airbnb", icon: "airbnb" },
    { p: "VRBO", name: "Vrbo", icon: "vrbo" },
    { p: "BOOKING.COM", name: "Booking.com", icon: "booking" },
    { p: "HOTELS.COM", name: "Hotels.com", icon: "hotelscom" },
    { p: "HOLIDAY INN", name: "Holiday Inn", icon: "holidayinn" },
    { p: "HAMPTON INN", name: "Hampton Inn", icon: "hamptoninn" },
    { p: "COURTYARD BY", name: "Courtyard by Marriott", icon: "marriott" },
    { p: "RESIDENCE INN", name: "Residence Inn", icon: "marriott" },
    { p: "DOUBLETREE", name: "DoubleTree", icon: "doubletree" },
    { p: "SHERATON", name: "Sheraton", icon: "sheraton" },
    { p: "WESTIN", name: "Westin", icon: "westin" },
    { p: "GRAND WAILEA", name: "Grand Wailea Resort" },
    { p: "HOTEL ARTEMIDE", name: "Hotel Artemide" },
    { p: "HOTEL BRUNELLESCHI", name: "Hotel Brunelleschi" },
    { p: "RESORT", name: "Resort" },
  ]),

  // Airlines
  ...rows("Vacation", "Airline", [
    { p: "DELTA AIR", name: "Delta Airlines", icon: "delta" },
    { p: "AMERICAN AIRLINE", name: "American Airlines", icon: "americanairlines" },
    { p: "UNITED AIRLINE", name: "United Airlines", icon: "unitedairlines" },
    { p: "SOUTHWEST AIR", name: "Southwest Airlines", icon: "southwestairlines" },
    { p: "JETBLUE", name: "JetBlue", icon: "jetblue" },
    { p: "ALASKA AIR", name: "Alaska Airlines", icon: "alaskaairlines" },
    { p: "SPIRIT AIR", name: "Spirit Airlines", icon: "spiritairlines" },
    { p: "FRONTIER AIR", name: "Frontier Airlines", icon: "frontierairlines" },
    { p: "HAWAIIAN AIR", name: "Hawaiian Airlines", icon: "hawaiianairlines" },
    { p: "ALLEGIANT", name: "Allegiant Air", icon: "allegiantair" },
    { p: "LUFTHANSA", name: "Lufthansa", icon: "lufthansa" },
    { p: "BRITISH AIRWAYS", name: "British Airways", icon: "britishairways" },
    { p: "AIR FRANCE", name: "Air France", icon: "airfrance" },
    { p: "KLM", name: "KLM", icon: "klm" },
    { p: "EMIRATES", name: "Emirates", icon: "emirates" },
    { p: "RYANAIR", name: "Ryanair", icon: "ryanair" },
  ]),

  // Booking Services
  ...rows("Vacation", "Hotel", [
    { p: "EXPEDIA", name: "Expedia", icon: "expedia" },
    { p: "KAYAK", name: "Kayak" },
    { p: "PRICELINE", name: "Priceline" },
  ]),
  ...rows("Vacation", "Airline", [{ p: "HOPPER", name: "Hopper" }]),
  ...rows("Vacation", "Hotel", [{ p: "TRIPADVISOR", name: "Tripadvisor", icon: "tripadvisor" }]),

  // Activities / Tours
  ...rows("Vacation", "Activities/Tours", [
    { p: "VIATOR", name: "Viator" },
    { p: "GETYOURGUIDE", name: "GetYourGuide" },
    { p: "KLOOK", name: "Klook", icon: "klook" },
    { p: "TRENITALIA", name: "Trenitalia" },
    { p: "EUROSTAR", name: "Eurostar" },
    { p: "SNORKEL", name: "Snorkel Tour" },
    { p: "LUAU", name: "Luau" },
    { p: "UFFIZI", name: "Uffizi Gallery" },
    { p: "COLOSSEUM", name: "Colosseum Tour" },
    { p: "DUTY FREE", name: "Duty Free" },
  ]),

  // Cruise
  ...rows("Vacation", "Cruise", [
    { p: "ROYAL CARIBBEAN", name: "Royal Caribbean" },
    { p: "CARNIVAL CRUISE", name: "Carnival Cruise" },
    { p: "NORWEGIAN CRUISE", name: "Norwegian Cruise" },
    { p: "PRINCESS CRUISE", name: "Princess Cruises" },
  ]),

  // Tour Packages
  ...rows("Vacation", "Activities/Tours", [
    { p: "GATE 1 TRAVEL", name: "Gate 1 Travel", tags: ["travel", "vacation"] },
    { p: "Gate1Travel", name: "Gate 1 Travel", tags: ["travel", "vacation"] },
  ]),

  // EDUCATION

  ...rows("Education", "Tuition", [
    { p: "SJSU", name: "San José State University" },
    { p: "FLYWIRE", name: "Flywire", tags: ["international"] },
  ]),
  ...rows("Education", "Online Learning", [
    { p: "LIQPAY", name: "LiqPay (Ukraine)", tags: ["subscription", "recurring"] },
  ]),
  ...rows("Education", "Dues & Fees", [
    { p: "Alpha Phi", name: "Alpha Phi Sorority", tags: ["recurring"] },
  ]),
  ...rows("Education", "Tuition", [
    { p: "STATE UNIVERSITY", name: "State University" },
    { p: "UNIVERSITY", name: "University" },
    { p: "COLLEGE BOARD", name: "College Board" },
    { p: "TUITION", name: "Tuition" },
  ]),
  ...rows("Education", "Supplies", [{ p: "CHEGG", name: "Chegg", tags: ["subscription"] }]),
  ...rows("Education", "Online Learning", [
    { p: "COURSERA", name: "Coursera", tags: ["subscription"], icon: "coursera" },
    { p: "UDEMY", name: "Udemy", icon: "udemy" },
    { p: "SKILLSHARE", name: "Skillshare", tags: ["subscription"], icon: "skillshare" },
    { p: "MASTERCLASS", name: "MasterClass", tags: ["subscription"] },
    { p: "LINKEDIN LEARNING", name: "LinkedIn Learning", tags: ["subscription"] },
    { p: "KHAN ACADEMY", name: "Khan Academy", icon: "khanacademy" },
    { p: "DUOLINGO", name: "Duolingo", tags: ["subscription"], icon: "duolingo" },
    { p: "ROSETTA STONE", name: "Rosetta Stone", tags: ["subscription"] },
  ]),
  ...rows("Education", "Test Prep", [
    { p: "KAPLAN", name: "Kaplan" },
    { p: "PRINCETON REVIEW", name: "Princeton Review" },
  ]),

  // PERSONAL CARE

  // Gym / Fitness
  ...rows("Personal Care", "Gym/Fitness", [
    { p: "PLANET FITNESS", name: "Planet Fitness", tags: ["subscription"] },
    { p: "LA FITNESS", name: "LA Fitness", tags: ["subscription"] },
    { p: "24 HOUR FITNESS", name: "24 Hour Fitness", tags: ["subscription"] },
    { p: "EQUINOX", name: "Equinox", tags: ["subscription"] },
    { p: "GOLD'S GYM", name: "Gold's Gym", tags: ["subscription"] },
    { p: "ANYTIME FITNESS", name: "Anytime Fitness", tags: ["subscription"] },
    { p: "ORANGETHEORY", name: "Orangetheory", tags: ["subscription"] },
    { p: "CROSSFIT", name: "CrossFit", tags: ["subscription"] },
    { p: "SOULCYCLE", name: "SoulCycle", tags: ["subscription"] },
    { p: "PELOTON", name: "Peloton", tags: ["subscription"], icon: "peloton" },
    { p: "CLASSPASS", name: "ClassPass", tags: ["subscription"] },
    { p: "YMCA", name: "YMCA", tags: ["subscription"] },
    { p: "COREPOWER YOGA", name: "CorePower Yoga", tags: ["subscription"] },
    { p: "F45 TRAINING", name: "F45 Training", tags: ["subscription"] },
    { p: "LIFETIME FITNESS", name: "Life Time Fitness", tags: ["subscription"] },
    { p: "CRUNCH FITNESS", name: "Crunch Fitness", tags: ["subscription"] },
    { p: "BAY CLUB", name: "Bay Club", tags: ["subscription"], icon: "bayclub" },
  ]),

  // Salon / Barber
  ...rows("Personal Care", "Salon/Barber", [
    { p: "GREAT CLIPS", name: "Great Clips" },
    { p: "SPORTS CLIPS", name: "Sport Clips" },
    { p: "SUPERCUTS", name: "Supercuts" },
    { p: "SALON", name: "Salon" },
    { p: "DRYBAR", name: "Drybar" },
  ]),

  // Spa
  ...rows("Personal Care", "Spa", [
    { p: "MASSAGE ENVY", name: "Massage Envy" },
    { p: "EUROPEAN WAX", name: "European Wax Center" },
    { p: "BURKE WILLIAMS", name: "Burke Williams" },
    { p: "HAND & STONE", name: "Hand & Stone" },
  ]),

  // Beauty / Cosmetics
  ...rows("Personal Care", "Beauty/Cosmetics", [{ p: "ULTA", name: "Ulta Beauty" }]),
  ...rows("Personal Care", "Dry Cleaning/Laundry", [
    { p: "TIDE CLEANERS", name: "Tide Cleaners", icon: "tidecleaners" },
  ]),
  ...rows("Personal Care", "Beauty/Cosmetics", [
    { p: "SEPHORA", name: "Sephora", icon: "sephora" },
    { p: "BATH & BODY", name: "Bath & Body Works" },
    { p: "MAC COSMETICS", name: "MAC Cosmetics" },
  ]),

  // KIDS & FAMILY

  // Childcare
  ...rows("Kids & Family", "Childcare", [
    { p: "BRIGHT HORIZONS", name: "Bright Horizons", icon: "brighthorizons" },
    { p: "KINDERCARE", name: "KinderCare" },
    { p: "LEARNING TREE", name: "Learning Tree" },
    { p: "GODDARD SCHOOL", name: "Goddard School" },
    { p: "PRIMROSE SCHOOL", name: "Primrose School" },
  ]),

  // Activities
  ...rows("Kids & Family", "Activities", [
    { p: "DANCE STUDIO", name: "Dance Studio" },
    { p: "SWIM SCHOOL", name: "Swim School" },
    { p: "AQUA TOTS", name: "Aqua-Tots" },
    { p: "GOLDFISH SWIM", name: "Goldfish Swim School" },
    { p: "AYSO", name: "AYSO Soccer" },
    { p: "MUSIC ACADEMY", name: "Music Academy" },
    { p: "GYMBOREE", name: "Gymboree" },
    { p: "MY GYM", name: "My Gym" },
    { p: "PUMP IT UP", name: "Pump It Up" },
    { p: "LITTLE GYM", name: "Little Gym" },
    { p: "SKY ZONE", name: "Sky Zone" },
    { p: "CHUCK E CHEESE", name: "Chuck E. Cheese" },
  ]),

  // Toys / Supplies
  ...rows("Kids & Family", "Supplies/Toys", [
    { p: "TOYS R US", name: "Toys R Us" },
    { p: "BUILD-A-BEAR", name: "Build-A-Bear" },
    { p: "LEGO STORE", name: "LEGO Store", icon: "legostore" },
    { p: "PARTY CITY", name: "Party City" },
    { p: "ONCE UPON A CHILD", name: "Once Upon A Child" },
  ]),

  // PETS

  ...rows("Pets", "Food/Supplies", [
    { p: "PETSMART", name: "PetSmart", icon: "petsmart" },
    { p: "PETCO", name: "Petco" },
    { p: "CHEWY", name: "Chewy", tags: ["online"] },
    { p: "BARKBOX", name: "BarkBox", tags: ["subscription"] },
  ]),
  ...rows("Pets", "Veterinary", [
    { p: "BANFIELD", name: "Banfield Pet Hospital" },
    { p: "VCA ANIMAL", name: "VCA Animal Hospital" },
  ]),
  ...rows("Pets", "Food/Supplies", [{ p: "PET SUPPLIES PLUS", name: "Pet Supplies Plus" }]),

  // GIFTS & DONATIONS

  ...rows("Gifts & Donations", "Charity", [
    { p: "GOFUNDME", name: "GoFundMe", icon: "gofundme" },
    { p: "RED CROSS", name: "Red Cross" },
    { p: "SALVATION ARMY", name: "Salvation Army" },
    { p: "UNITED WAY", name: "United Way" },
    { p: "HABITAT FOR", name: "Habitat for Humanity" },
    { p: "ST JUDE", name: "St. Jude" },
    { p: "ASPCA", name: "ASPCA" },
    { p: "WWF", name: "WWF" },
    { p: "PLANNED PARENTHOOD", name: "Planned Parenthood" },
    { p: "GOODWILL", name: "Goodwill" },
  ]),
  ...rows("Gifts & Donations", "Gifts", [
    { p: "1-800-FLOWERS", name: "1-800-Flowers" },
    { p: "FTD.COM", name: "FTD" },
    { p: "HALLMARK", name: "Hallmark" },
  ]),

  // BANKING FEES

  ...rows("Banking Fees", "Service Fees", [
    { p: "WESTERN UNION", name: "Western Union", icon: "westernunion" },
    { p: "MONEYGRAM", name: "MoneyGram", icon: "moneygram" },
    { p: "SERVICE FEE", name: "Service Fee" },
  ]),

  // Major banks, as card and loan payments name them
  ...rows("Banking Fees", "Service Fees", [
    { p: "JPMCHASE", name: "Chase", icon: "chase" },
    { p: "CHASE CREDIT CRD", name: "Chase", icon: "chase" },
    { p: "BANK OF AMERICA", name: "Bank of America", icon: "bankofamerica" },
    { p: "BANKOFAMERICA", name: "Bank of America", icon: "bankofamerica" },
    { p: "AMERICAN EXPRESS", name: "American Express", icon: "americanexpress" },
    { p: "AMERICANEXPRESS", name: "American Express", icon: "americanexpress" },
    { p: "AMEX", name: "American Express", icon: "americanexpress" },
    { p: "DISCOVERCARD", name: "Discover", icon: "discover" },
    { p: "DISCOVER BANK", name: "Discover", icon: "discover" },
  ]),

  // Tax Preparation
  ...rows("Taxes", "Federal", [
    { p: "TURBOTAX", name: "TurboTax" },
    { p: "H&R BLOCK", name: "H&R Block" },
    { p: "JACKSON HEWITT", name: "Jackson Hewitt" },
  ]),

  // Investments
  ...rows("Investments", "Brokerage", [
    { p: "CHARLES SCHWAB", name: "Charles Schwab" },
    { p: "FIDELITY", name: "Fidelity" },
    { p: "VANGUARD", name: "Vanguard" },
    { p: "ROBINHOOD", name: "Robinhood", icon: "robinhood" },
  ]),
  ...rows("Investments", "Crypto", [{ p: "COINBASE", name: "Coinbase", icon: "coinbase" }]),
  ...rows("Investments", "Brokerage", [
    { p: "WEALTHFRONT", name: "Wealthfront" },
    { p: "BETTERMENT", name: "Betterment" },
    { p: "ACORNS", name: "Acorns" },
    { p: "SOFI", name: "SoFi" },
    { p: "E*TRADE", name: "E*TRADE" },
  ]),

  // SUBSCRIPTIONS (Software / Apps / Memberships)

  // Software / Apps
  ...rows("Subscriptions", "Software/Apps", [
    { p: "ADOBE", name: "Adobe", tags: ["subscription"], icon: "adobe" },
    { p: "MICROSOFT 365", name: "Microsoft 365", tags: ["subscription"] },
    { p: "GOOGLE ONE", name: "Google One", tags: ["subscription"], icon: "google" },
    { p: "GOOGLE*STORAGE", name: "Google Storage", tags: ["subscription"], icon: "google" },
    { p: "APPLE.COM/BILL", name: "Apple iCloud", tags: ["subscription"], icon: "icloud" },
    { p: "DROPBOX", name: "Dropbox", tags: ["subscription"], icon: "dropbox" },
    { p: "ICLOUD", name: "iCloud", tags: ["subscription"], icon: "icloud" },
    { p: "LASTPASS", name: "LastPass", tags: ["subscription"], icon: "lastpass" },
    { p: "1PASSWORD", name: "1Password", tags: ["subscription"], icon: "1password" },
    { p: "NORDVPN", name: "NordVPN", tags: ["subscription"], icon: "nordvpn" },
    { p: "EXPRESSVPN", name: "ExpressVPN", tags: ["subscription"], icon: "expressvpn" },
    { p: "GRAMMARLY", name: "Grammarly", tags: ["subscription"], icon: "grammarly" },
    { p: "NOTION", name: "Notion", tags: ["subscription"], icon: "notion" },
    { p: "SLACK", name: "Slack", tags: ["subscription"], icon: "slack" },
    { p: "ZOOM.US", name: "Zoom", tags: ["subscription"], icon: "zoom" },
    { p: "GITHUB", name: "GitHub", tags: ["subscription"], icon: "github" },
    { p: "CANVA", name: "Canva", tags: ["subscription"], icon: "canva" },
  ]),

  // Web / Domain
  ...rows("Subscriptions", "Software/Apps", [
    { p: "SQUARESPACE", name: "Squarespace", tags: ["subscription"], icon: "squarespace" },
    { p: "WIX.COM", name: "Wix", tags: ["subscription"], icon: "wix" },
    { p: "GODADDY", name: "GoDaddy", tags: ["subscription"], icon: "godaddy" },
    { p: "NAMECHEAP", name: "Namecheap", tags: ["subscription"], icon: "namecheap" },
  ]),

  // Security / Home
  ...rows("Subscriptions", "Software/Apps", [
    { p: "NORTON", name: "Norton", tags: ["subscription"], icon: "norton" },
    { p: "MCAFEE", name: "McAfee", tags: ["subscription"], icon: "mcafee" },
    { p: "RING", name: "Ring", tags: ["subscription"], icon: "ring" },
    { p: "NEST", name: "Nest", tags: ["subscription"] },
    { p: "SIMPLISAFE", name: "SimpliSafe", tags: ["subscription"] },
    { p: "ADT SECURITY", name: "ADT", tags: ["subscription"] },
  ]),

  // News / Media
  ...rows("Subscriptions", "News/Media", [
    { p: "NY TIMES", name: "NY Times", tags: ["subscription"] },
    { p: "NYTIMES", name: "NY Times", tags: ["subscription"] },
    { p: "WALL STREET JOURNAL", name: "Wall Street Journal", tags: ["subscription"] },
    { p: "WSJ", name: "Wall Street Journal", tags: ["subscription"] },
    { p: "WASHINGTON POST", name: "Washington Post", tags: ["subscription"] },
    { p: "AUDIBLE", name: "Audible", tags: ["subscription"], icon: "audible" },
    { p: "KINDLE UNLIMITED", name: "Kindle Unlimited", tags: ["subscription"] },
  ]),

  // Memberships
  ...rows("Subscriptions", "Membership", [
    {
      p: "AMAZON PRIME*MEMBERSHIP",
      name: "Amazon Prime",
      tags: ["subscription"],
      icon: "amazonprime",
    },
    { p: "AMAZON PRIME", name: "Amazon Prime", tags: ["subscription"], icon: "amazonprime" },
    { p: "AAA MEMBERSHIP", name: "AAA", tags: ["subscription"] },
    { p: "COSTCO ANNUAL", name: "Costco Membership", tags: ["subscription"] },
  ]),

  // TAXES

  ...rows("Taxes", "Federal", [
    { p: "IRS TREAS", name: "IRS", icon: "irs" },
    { p: "IRS DES:USATAXPYMT", name: "IRS Tax Payment", icon: "irs" },
    { p: "IRS USATAXPYMT", name: "IRS Tax Payment", icon: "irs" },
  ]),
  ...rows("Income", "Refund", [{ p: "TAX REF", name: "Tax Refund" }]),
  ...rows("Taxes", "State", [
    {
      p: "FRANCHISE TAX BO",
      name: "CA Franchise Tax Board",
      tags: ["annual", "government"],
      icon: "castatetax",
    },
  ]),
  ...rows("Taxes", "Property", [
    { p: "COUNTY TAX", name: "County Property Tax" },
    { p: "PROPERTY TAX", name: "Property Tax" },
  ]),
  ...rows("Taxes", "State", [
    { p: "STATE TAX", name: "State Tax", icon: "castatetax" },
    { p: "FRANCHISE TAX", name: "Franchise Tax Board", icon: "castatetax" },
  ]),

  // INCOME (non-payroll)

  ...rows("Income", "Interest", [{ p: "Interest Earned", name: "Interest", icon: "interest" }]),
  ...rows("Income", "Dividends", [{ p: "DIVIDEND", name: "Dividend" }]),
  ...rows("Transfer", "Peer-to-Peer", [
    { p: "PAYPAL", name: "PayPal", icon: "paypal" },
    { p: "VENMO", name: "Venmo", icon: "venmo" },
    { p: "ZELLE", name: "Zelle", icon: "zelle" },
  ]),
  ...rows("Transfer", "ATM", [
    { p: "ATM WITHDRAWAL", name: "ATM Withdrawal", icon: "atm" },
    { p: "ATM ", name: "ATM", icon: "atm" },
  ]),
  ...rows("Transfer", "Internal", [
    { p: "TRANSFER FROM SAVINGS", name: "Savings Transfer", icon: "internaltransfer" },
  ]),

  // SHIPPING / DELIVERY

  ...rows("Shopping", "Office Supplies", [
    { p: "USPS", name: "USPS", icon: "usps" },
    { p: "UPS STORE", name: "UPS Store", icon: "ups" },
    { p: "FEDEX", name: "FedEx", icon: "fedex" },
  ]),
];

/**
 * Only the type of the category list is needed, so the import above is a type import and loads
 * nothing when the program runs.
 */
type Categories = typeof CATEGORIES;

/**
 * Adds the category and its part to a group of rows, so that they are written once for the group
 * and cannot differ within it. The type parameter ties the two together: the part must be an
 * element of the list that CATEGORIES holds for that very category. The rows themselves may not
 * carry either field. A category may be given in any number of calls, which is how one that is
 * interrupted by another, as Groceries is by "SAFEWAY FUEL", goes on after it.
 */
function rows<Category extends keyof Categories>(
  cat: Category,
  sub: Categories[Category][number],
  merchants: readonly Omit<MerchantEntry, "cat" | "sub">[],
): MerchantEntry[] {
  // Makes a new object for each row and keeps their order, which settles ties between equally long
  // patterns. For example, the row for "ALDI" comes out with its own name and icon and with
  // "Groceries" and "Supermarket" added. The two labels come after the spread, so they would win
  // over fields of the same name. An empty group gives an empty list and adds nothing to the
  // table.
  return merchants.map((merchant) => ({ ...merchant, cat, sub }));
}
