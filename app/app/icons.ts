/** The glyphs that the page uses; a new one is added here. */

export {
  BarChart3,
  BookOpen,
  CheckCircle,
  Folder,
  Home,
  Landmark,
  List,
  Paperclip,
  Repeat,
  Settings,
  Sparkles,
  Users,
} from "lucide";
