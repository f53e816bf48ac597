/*
 * Opens font files, converts texts to glyphs with HarfBuzz and draws glyphs with FreeType. Find
 * opens a file for both libraries; Shape returns glyph indices and distances, and Draw transforms
 * the outline of such an index to pixels and rasterizes it. Outlines are cached without a scale,
 * so one copy serves every size and rotation. The caches and the HarfBuzz buffer have no lock, so
 * calls must not overlap.
 */
#include "engine/draw/FontFace.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_STROKER_H
#include <hb.h>

#include <filesystem>

#include "engine/content/Content.h"
#include "engine/content/ContentFiles.h"

namespace Engine {

namespace {

// A deleter that calls the library's own release function, so that a unique_ptr can own its
// objects.
template <auto Free>
struct FreeWith {
    template <class T>
    void operator()(T* object) const {
        Free(object);
    }
};
template <class T, auto Free>
using Owned = std::unique_ptr<T, FreeWith<Free>>;

FT_Library Library() {
    static const Owned<std::remove_pointer_t<FT_Library>, FT_Done_FreeType> library([] {
        FT_Library opened = nullptr;
        if (FT_Init_FreeType(&opened)) throw std::runtime_error("The font library can't be started");
        return opened;
    }());
    return library.get();
}

std::map<std::string, std::filesystem::path> ListSystemFonts() {
    std::map<std::string, std::filesystem::path> fonts;
    std::error_code ignored;
    for (const char* folder : {"/usr/share/fonts", "/usr/local/share/fonts"}) {
        // With an error code, a folder that doesn't exist gives the end iterator at once instead
        // of an exception.
        for (std::filesystem::recursive_directory_iterator entry(folder, ignored), end; entry != end; entry.increment(ignored)) {
            // emplace keeps the first path for a name, so of two files with the same name, the one
            // in the earlier folder is used.
            fonts.emplace(entry->path().filename().string(), entry->path());
        }
    }
    return fonts;
}

std::string FindFile(const std::string& name) {
    std::filesystem::path gameFont = Content::Root() / "fonts" / name;
    if (ContentFiles::Exists(gameFont)) return gameFont.string();
    // The folders are searched once, at the first name that the game's own fonts don't contain.
    // System fonts that are added later aren't found.
    static const std::map<std::string, std::filesystem::path> systemFonts = ListSystemFonts();
    auto found = systemFonts.find(name);
    return found == systemFonts.end() ? "" : found->second.string();
}

// Copies the drawn glyph, because the library reuses its memory for the next one.
Stencil Rasterize(FT_Outline& outline) {
    FT_BBox box;
    FT_Outline_Get_CBox(&outline, &box);
    Stencil stencil;
    // The box is in 1/64 pixel. Its left and lower edges are rounded down and the others up, so
    // that partly covered pixels are included: xMin = -10 and xMax = 130 give left = -1 and width
    // = 3 + 1 = 4.
    int left = static_cast<int>(box.xMin >> 6), bottom = static_cast<int>(box.yMin >> 6);
    stencil.left = left;
    stencil.width = static_cast<int>((box.xMax + 63) >> 6) - left;
    stencil.height = static_cast<int>((box.yMax + 63) >> 6) - bottom;
    // The outline's y axis points up, but top counts down: bottom = -2 and height = 12 put the
    // upper edge 10 pixels above the base line, so top is -10.
    stencil.top = -(bottom + stencil.height);
    stencil.coverage.resize(std::size_t(stencil.width) * stencil.height);
    // A glyph without an area, such as a space, has nothing to draw.
    if (stencil.coverage.empty()) return stencil;

    // Moves the lower left corner of the box to the bitmap's origin. The shift is a whole number
    // of pixels, so the position within a pixel is kept.
    FT_Outline_Translate(&outline, -left * 64, -bottom * 64);
    FT_Bitmap bitmap{};
    bitmap.width = stencil.width;
    bitmap.rows = stencil.height;
    // A positive pitch means that the first row in memory is the top one, as in Stencil.
    bitmap.pitch = stencil.width;
    bitmap.buffer = stencil.coverage.data();
    bitmap.num_grays = 256;
    bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
    FT_Outline_Get_Bitmap(Library(), &outline, &bitmap);
    return stencil;
}

Stencil RasterizeOutline(FT_Outline& outline, float width) {
    FT_Stroker opened = nullptr;
    if (FT_Stroker_New(Library(), &opened)) return {};
    Owned<std::remove_pointer_t<FT_Stroker>, FT_Stroker_Done> stroker(opened);
    // The radius is in 1/64 pixel, so a width of 2 becomes 128. The line reaches that far to both
    // sides of the glyph's edge.
    FT_Stroker_Set(opened, static_cast<FT_Fixed>(width * 64), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    FT_Stroker_ParseOutline(opened, &outline, false);
    FT_UInt points = 0, contours = 0;
    FT_Stroker_GetCounts(opened, &points, &contours);
    FT_Outline line{};
    if (FT_Outline_New(Library(), points, static_cast<FT_Int>(contours), &line)) return {};
    // FT_Outline_New sets the counts to the full capacity, but FT_Stroker_Export appends after the
    // existing points, so they must start at 0.
    line.n_points = 0;
    line.n_contours = 0;
    FT_Stroker_Export(opened, &line);
    Stencil stencil = Rasterize(line);
    FT_Outline_Done(Library(), &line);
    return stencil;
}

// The outline of a glyph in the units of the font. Empty if the glyph can't be read.
class GlyphOutline {
public:
    GlyphOutline() = default;
    explicit GlyphOutline(const FT_Outline& outline)
        : _points(outline.points, outline.points + outline.n_points), _tags(outline.tags, outline.tags + outline.n_points),
          _ends(outline.contours, outline.contours + outline.n_contours), _flags(outline.flags) {}
    // The result points into the vectors of this object. A transformation of it changes them, and
    // it must not outlive the object.
    FT_Outline View() {
        return {static_cast<Index>(_ends.size()), static_cast<Index>(_points.size()), _points.data(), _tags.data(), _ends.data(), _flags};
    }

private:
    // These types are signed or unsigned, depending on the version of the library.
    using Tag = std::remove_pointer_t<decltype(FT_Outline::tags)>;
    using Index = std::remove_pointer_t<decltype(FT_Outline::contours)>;

    std::vector<FT_Vector> _points;
    std::vector<Tag> _tags;
    std::vector<Index> _ends;  // the last point of each contour
    int _flags = 0;
};

}  // namespace

struct FontFace::Files {
    // Declared first so that it is destroyed last, because the face and the font read from this
    // memory without copying it.
    std::shared_ptr<const std::string> data;  // the content of the font file; null unless the font is in the game's package
    Owned<std::remove_pointer_t<FT_Face>, FT_Done_Face> face;
    Owned<hb_font_t, hb_font_destroy> font;

    // The results of previous calls, because layouts and texts often ask for the same.
    std::array<std::map<std::string, std::vector<Glyph>, std::less<>>, 2> shaped;  // by text; the second map is for texts to the left
    std::unordered_map<std::uint32_t, GlyphOutline> outlines;                      // by glyph

    std::vector<Glyph> Shape(std::string_view text, bool toTheLeft) const;
    const GlyphOutline& OutlineOf(std::uint32_t glyph);
};

FontFace::FontFace(std::unique_ptr<Files> files) : _files(std::move(files)) {
    auto unitsPerSize = static_cast<float>(_files->face->units_per_EM);
    _ascent = static_cast<float>(_files->face->ascender) / unitsPerSize;
    // Font files store the descender as a negative number: with 1000 units, an ascender of 880 and
    // a descender of -120 give 0.88 and 0.12.
    _descent = -static_cast<float>(_files->face->descender) / unitsPerSize;
}

FontFace::~FontFace() = default;

FontFace* FontFace::Find(const std::string& fileName) {
    Library();  // creates the library first, so that it is destroyed after the fonts
    static std::map<std::string, std::unique_ptr<FontFace>> faces;
    // The entry is made before the file is opened, so a failure stays in the map as null and the
    // file isn't tried again.
    auto [entry, isNew] = faces.try_emplace(fileName);
    if (!isNew) return entry->second.get();

    std::string path = FindFile(fileName);
    FT_Face opened = nullptr;
    if (path.empty()) return nullptr;
    auto files = std::make_unique<Files>();
    files->data = ContentFiles::ReadPacked(path);
    const std::string* packed = files->data.get();
    FT_Error error = packed ? FT_New_Memory_Face(Library(), reinterpret_cast<const FT_Byte*>(packed->data()), std::ssize(*packed), 0, &opened)
                            : FT_New_Face(Library(), path.c_str(), 0, &opened);
    if (error) return nullptr;
    files->face.reset(opened);
    // The blob and the face are released at the end of this method. The font holds its own
    // references to them.
    Owned<hb_blob_t, hb_blob_destroy> data(
        packed ? hb_blob_create(packed->data(), static_cast<unsigned>(packed->size()), HB_MEMORY_MODE_READONLY, nullptr, nullptr)
               : hb_blob_create_from_file(path.c_str()));
    Owned<hb_face_t, hb_face_destroy> face(hb_face_create(data.get(), 0));
    files->font.reset(hb_font_create(face.get()));
    entry->second.reset(new FontFace(std::move(files)));
    return entry->second.get();
}

bool FontFace::Has(char32_t letter) const { return FT_Get_Char_Index(_files->face.get(), letter) != 0; }

const std::vector<FontFace::Glyph>& FontFace::Shape(std::string_view text, bool toTheLeft) const {
    constexpr std::size_t MaxCachedTexts = 4000;  // texts with numbers change all the time, so the cache is emptied sometimes
    // The cache can change in a const method because _files is only a pointer to it.
    auto& shaped = _files->shaped[toTheLeft];
    auto found = shaped.find(text);
    if (found != shaped.end()) return found->second;
    if (shaped.size() >= MaxCachedTexts) shaped.clear();
    return shaped.emplace(text, _files->Shape(text, toTheLeft)).first->second;
}

std::vector<FontFace::Glyph> FontFace::Files::Shape(std::string_view text, bool toTheLeft) const {
    static const Owned<hb_buffer_t, hb_buffer_destroy> buffer(hb_buffer_create());
    hb_buffer_clear_contents(buffer.get());
    hb_buffer_add_utf8(buffer.get(), text.data(), static_cast<int>(text.size()), 0, static_cast<int>(text.size()));
    hb_buffer_guess_segment_properties(buffer.get());
    // Set after the guess, which is needed for the script and the language, so that the caller's
    // direction is the one that counts.
    hb_buffer_set_direction(buffer.get(), toTheLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    hb_shape(font.get(), buffer.get(), nullptr, 0);

    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer.get(), &count);
    const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer.get(), &count);
    float unit = 1 / static_cast<float>(face->units_per_EM);
    std::vector<Glyph> glyphs;
    for (unsigned i = 0; i < count; ++i) {
        Vector2 offset(positions[i].x_offset, positions[i].y_offset);
        // After shaping, codepoint is the index of a glyph and no longer a letter, and cluster is
        // a byte position because the text was added as UTF-8. Distances are in font units: an
        // advance of 600 in a font with 1000 units becomes 0.6.
        glyphs.push_back({infos[i].codepoint, infos[i].cluster, offset * unit, static_cast<float>(positions[i].x_advance) * unit});
    }
    // HarfBuzz returns glyphs from left to right even for texts to the left, so they are reversed
    // into reading order.
    if (toTheLeft) std::ranges::reverse(glyphs);
    return glyphs;
}

const GlyphOutline& FontFace::Files::OutlineOf(std::uint32_t glyph) {
    auto [entry, isNew] = outlines.try_emplace(glyph);
    // FT_Load_Glyph returns 0 on success. After a failure the empty outline stays in the cache,
    // and the glyph is drawn as nothing.
    if (isNew && !FT_Load_Glyph(face.get(), glyph, FT_LOAD_NO_SCALE | FT_LOAD_NO_BITMAP)) entry->second = GlyphOutline(face->glyph->outline);
    return entry->second;
}

Stencil FontFace::Draw(std::uint32_t glyph, const Affine& toPixels, float outline) const {
    // A copy, because the transformation below would otherwise change the cached outline.
    GlyphOutline copy = _files->OutlineOf(glyph);
    FT_Outline shape = copy.View();
    // The library's y axis points up and has units of 1/64 pixel.
    float unit = 64 * 65536.f / static_cast<float>(_files->face->units_per_EM);
    auto factor = [&](float value) { return static_cast<FT_Fixed>(value * unit); };
    // The second row is negated because y points down in toPixels. For upright text of 20 pixels,
    // x is (20, 0) and y is (0, -20).
    FT_Matrix matrix{factor(toPixels.x.x), factor(toPixels.y.x), -factor(toPixels.x.y), -factor(toPixels.y.y)};
    FT_Outline_Transform(&shape, &matrix);
    FT_Outline_Translate(&shape, std::lround(toPixels.origin.x * 64), -std::lround(toPixels.origin.y * 64));
    return outline > 0 ? RasterizeOutline(shape, outline) : Rasterize(shape);
}

}  // namespace Engine
